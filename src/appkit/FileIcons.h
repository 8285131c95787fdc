#pragma once

#include <QImage>
#include <string>
#include <vector>

// The icon that file managers show for the file; null when there is no such file.
QImage VQNSImageLoadSystemIconForPath(const std::string& path);
QImage VQNSImageLoadSystemIconForPaths(const std::vector<std::string>& paths); // the first that has one
