#pragma once

#include <QMimeData>
#include <QString>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "pictures/Picture.h"

namespace lorimel {

// What is copied, pasted and dropped: a QMimeData each time; a null one is empty.

const QMimeData* VQNSPasteboardStartRead(); // the clipboard

// What takes time to make waits until somebody wants it: the other forms of a long text, the usual form of a
// large picture.
class WrittenPasteboard final : public QMimeData {
  public:
    QStringList formats() const override;

    std::function<QByteArray()> makeHTML;
    Picture picture;
    bool isPictureMarked = false;

  protected:
    QVariant retrieveData(const QString& format, QMetaType type) const override;

  private:
    mutable QByteArray m_usualPicture;
};

// New content for the clipboard, which takes it when the pointer ends:
//   const auto pasteboard = VQNSPasteboardStartWrite();
//   VQNSPasteboardStringSet(*pasteboard, text);
struct PutOnClipboard {
    void operator()(QMimeData* content) const;
};
std::unique_ptr<WrittenPasteboard, PutOnClipboard> VQNSPasteboardStartWrite();

// Text, as rows of tab-separated cells first.
bool VQNSPasteboardStringHas(const QMimeData* pasteboard);
QString VQNSPasteboardStringGet(const QMimeData* pasteboard); // null when there is none
void VQNSPasteboardStringSet(QMimeData& pasteboard, const QString& text);

// A picture, as the bytes of a file that a job reads. The program marks those that it copies together with
// the text of the same cells.
bool VQNSPasterboardImageHas(const QMimeData* pasteboard);
QByteArray VQNSPasteboardImageGet(const QMimeData* pasteboard, bool* isOwn = nullptr);
bool VQNSPasteboardImageSet(WrittenPasteboard& pasteboard, const Picture& picture, bool markAsOwn);

// Files, for file managers and other programs.
bool VQNSPasteboardURLSet(QMimeData& pasteboard, const std::vector<std::string>& paths);

// The files that were copied or dropped or, when there are none, those whose paths or addresses are the lines
// of the text. The predicate answers what to add for a path; an empty text leaves it out. 0 is no limit.
using PathPredicate = std::function<std::string(const std::string& path)>;
std::vector<std::string> VQNSPasteboardParseFilePathsPred(const QMimeData* pasteboard, size_t limit,
                                                          const PathPredicate& predicate);

} // namespace lorimel
