#pragma once

#include <QByteArray>
#include <QImage>
#include <string>
#include <vector>

#include "core/ProcessInterface.h"

// The cover of an album among the pictures in its folder.

// The pictures in the folder and below it, the nearest first. Folders below that hold songs of their own are
// left out.
std::vector<std::string> VQTagLibImportLocalArtworkList(VQProcessInterface& process,
                                                        const std::string& folder);
// The one whose name promises most; empty for an empty list.
std::string VQTagLibImportLocalArtworkPick(const std::vector<std::string>& pictures);

// A picture file of at most 2048 pixels each way; empty when there is none.
QByteArray VQTagLibImportLocalArtworkSearch(VQProcessInterface& process, const std::string& folder);
QByteArray VQTagLibImportArtworkImageNormalize(const QByteArray& file);
QByteArray VQTagLibImportArtworkImageNormalize(const QImage& image);
