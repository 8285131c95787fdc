#pragma once

#include <QString>
#include <QWidget>
#include <functional>
#include <memory>

namespace lorimel {

// The small window that a long job shows while it runs: two lines of text, a bar and a stop button.
//
// A job keeps the handle as long as it likes: after the box was closed every call on it, and on an empty
// handle, does nothing.
struct ProgressBoxState;
using VQProgressBox = std::shared_ptr<ProgressBoxState>;

// To be called on the main thread. Nothing is shown yet.
VQProgressBox VQProgressBoxCreate();

// From any thread, without waiting. Progress with an estimate writes the remaining time into the detail text;
// an indeterminate bar begins with an empty one.
void VQProgressBoxSetText(const VQProgressBox& box, const QString& text);
void VQProgressBoxSetDetailText(const VQProgressBox& box, const QString& text);
void VQProgressBoxSetProgress(const VQProgressBox& box, double fraction);
void VQProgressBoxSetProgressNoETA(const VQProgressBox& box, double fraction);
void VQProgressBoxSetIndeterminate(const VQProgressBox& box, bool indeterminate);

// From any thread, without waiting. A hidden box keeps its texts, its bar and its stop state for the next
// show. Without a window the box stands alone.
void VQProgressBoxShow(const VQProgressBox& box, QWidget* window);
void VQProgressBoxHide(const VQProgressBox& box);
void VQProgressBoxClose(const VQProgressBox& box);

// From any thread. Once stopped, a box stays so.
bool VQProgressBoxStopPressed(const VQProgressBox& box);

} // namespace lorimel
