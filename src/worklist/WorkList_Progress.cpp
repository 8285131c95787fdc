/*
 * Turns the progress reports of a job into events for the list. Each setter compares with the last
 * state sent or kept and stays silent when nothing has changed, so a job may report as often as it
 * likes. Steps can be nested, and the status name of the outer one returns when the inner one
 * ends.
 */
#include <cmath>

#include "core/Characters.h"
#include "worklist/WorkList_Private.h"

bool VQCListHandleProcessInterface::isStopRequested() {
    return m_list.IsStopRequested();
}

void VQCListProgress::setStatus(std::string_view text) {
    if (text.starts_with(kVQStatusStepBegins)) {
        m_outerStatusNames.push_back(m_statusName);
    } else if (text.starts_with(kVQStatusStepEnds) && !m_outerStatusNames.empty()) {
        // Popped only afterwards, because the name is passed as a reference into the stack.
        setStatusName(m_outerStatusNames.back());
        m_outerStatusNames.pop_back();
    } else if (text.starts_with(kVQStatusWaiting)) {
        m_list.Send({VQCListEvent::Waiting});
    }
}

void VQCListProgress::setMessage(std::string_view text, int kind) {
    if (kind == VQMessage_Main) setStatusName(std::string(text));
    // Main text has become the status name above, and only details go on as messages.
    if (kind != VQMessage_Detail || VQStrCaseEqual(text, m_message)) return;
    m_message = text;
    m_list.Send({VQCListEvent::Message, m_message});
}

void VQCListProgress::setStatusName(const std::string& name) {
    if (VQStrCaseEqual(name, m_statusName)) return;
    m_statusName = name;
    m_list.Send({VQCListEvent::Status, m_statusName});
}

void VQCListProgress::setProgress(double fraction) {
    // Steps of one percent: 0.126 becomes 0.13. A value that does not rise, exceeds 1 or is not a
    // number is ignored.
    const double rounded = std::round(fraction * 100) / 100;
    if (!(rounded > m_progress && rounded <= 1)) return;
    m_progress = rounded;
    // A job that is over at once shows no bar.
    if (m_isIndeterminate && (rounded <= 0.01 || rounded >= 1)) return;
    // The end of the indeterminate state is sent before the first fraction.
    setIndeterminate(false);
    m_list.Send({VQCListEvent::Progress, {}, rounded});
}

void VQCListProgress::setIndeterminate(bool on) {
    if (std::exchange(m_isIndeterminate, on) == on) return;
    m_list.Send({on ? VQCListEvent::IndeterminateBegins : VQCListEvent::IndeterminateEnds});
}
