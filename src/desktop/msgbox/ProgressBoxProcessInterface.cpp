/*
 * Carries a job's reports to its progress box and its questions to the user, holding the job until
 * they are answered. m_mutex guards the remembered texts, while m_question lets one question
 * through at a time, so other threads can still report during a question.
 */
#include "msgbox/ProgressBoxProcessInterface.h"

#include "appkit/FolderAccess.h"
#include "msgbox/MessageBox.h"
#include "platform/MainQueue.h"
#include "text/Characters.h"

namespace lorimel {

// A job without a box counts as stopped, although VQProgressBoxStopPressed says false for an empty
// handle.
bool VQProgressBoxProcessInterface::isStopRequested() {
    return !m_box || VQProgressBoxStopPressed(m_box);
}

void VQProgressBoxProcessInterface::setStatus(std::string_view text) {
    if (text.starts_with(statusWaiting)) setMessage("Waiting...", Message_Waiting);
    // The bare prefix carries no number and is passed over, so the bar keeps its place.
    if (text.starts_with(statusProgress) && text.size() > statusProgress.size())
        VQProgressBoxSetProgressNoETA(m_box, numberAtStart<double>(text.substr(statusProgress.size())));
}

void VQProgressBoxProcessInterface::setMessage(std::string_view text, int kind) {
    const bool isMain = kind == Message_Main;
    if (!isMain && kind != Message_Detail && kind != Message_Waiting) return;
    const std::lock_guard lock(m_mutex);
    std::string& shown = isMain ? m_mainText : m_detailText;
    // Repeated texts, even with other capitals, are not sent again. Waiting and detail messages
    // share one remembered text, as they share one line.
    if (equalsIgnoringCase(shown, text)) return;
    shown = text;
    const QString line = QString::fromUtf8(text);
    if (isMain && isStopRequested()) return; // "Stopping..." stays
    isMain ? VQProgressBoxSetText(m_box, line) : VQProgressBoxSetDetailText(m_box, line);
}

void VQProgressBoxProcessInterface::beginIndeterminate() {
    const std::lock_guard lock(m_mutex);
    // Otherwise a detail text repeated after the change would be taken for shown, and its line
    // would stay empty. The lock covers both steps, so no message slips in between.
    m_detailText.clear(); // the box does so too
    VQProgressBoxSetIndeterminate(m_box, true);
}

void VQProgressBoxProcessInterface::setProgress(double fraction) {
    m_flags& WithoutEstimate ? VQProgressBoxSetProgressNoETA(m_box, fraction)
                             : VQProgressBoxSetProgress(m_box, fraction);
}

namespace {

bool askYesOrNo(const QPointer<QWidget>& page, const JobQuestion& question) {
    const auto isYes = std::make_shared<bool>(false); // the answer may come after the end of the program
    const auto ask = [=](const MainQueue::Call& answered) {
        // Already on the main thread, so no waiting flag is needed. Without a receiver the answer
        // is sure to reach the block, on which the waiting job depends.
        VQMessageBoxYesNo(page, question.title, question.text, 0, nullptr, [=](int answer, bool) {
            *isYes = answer == VQMessageBoxAnswerYes;
            answered();
        });
    };
    return MainQueue::askAndWait(ask) && *isYes;
}

unsigned accessFlags(const JobQuestion& question) {
    return question.toWrite ? unsigned(AccessRequestWritable) : 0;
}

bool hasAccess(const JobQuestion& question) {
    // Without a page, a text and AccessRequestAsk this is the check before the real request in
    // askForFolder.
    return VQSandBoxRequestAccessAndWait({}, question.folder, {}, accessFlags(question));
}

bool askForFolder(const QPointer<QWidget>& page, const JobQuestion& question) {
    return VQSandBoxRequestAccessAndWait(page, question.folder, question.text,
                                         AccessRequestWait | AccessRequestAsk | accessFlags(question));
}

} // namespace

bool VQProgressBoxProcessInterface::ask(const JobQuestion& question) {
    const std::lock_guard lock(m_question);
    // Tested under the lock: a question that had to wait behind another is refused if the user has
    // stopped the job meanwhile.
    if (isStopRequested()) return false;
    if (!question.folder.empty() && hasAccess(question)) return true;
    // The box is attached to the same page as the question and makes room for it. Access that is
    // there already was answered above without this flicker.
    VQProgressBoxHide(m_box);
    const bool answer =
        question.folder.empty() ? askYesOrNo(m_page, question) : askForFolder(m_page, question);
    // A job goes on after a refusal, too, and the window must know.
    const bool isShown = MainQueue::callAndWait([this] {
        if (m_page) VQProgressBoxShow(m_box, m_page);
    });
    // If the call did not come through, even a yes counts as a refusal.
    return isShown && answer;
}

} // namespace lorimel
