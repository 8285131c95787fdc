/*
 * Turns what a running job reports into events for the work list. Apart from the waiting notice, a
 * report is compared with the value last kept, and an event goes out only if it changes something.
 * Progress moves forward only, and its first visible step ends the indeterminate state.
 */
#include <cmath>

#include "text/Characters.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

bool VQCListHandleProcessInterface::isStopRequested() {
    return m_list.IsStopRequested();
}

void WorkListProgress::setStatus(std::string_view text) {
    // Steps may nest: a begin saves the current name on a stack, and an end brings the latest one
    // back. An end that finds the stack empty restores nothing.
    if (text.starts_with(statusStepBegins)) {
        m_outerStatusNames.push_back(m_statusName);
    } else if (text.starts_with(statusStepEnds) && !m_outerStatusNames.empty()) {
        setStatusName(m_outerStatusNames.back());
        m_outerStatusNames.pop_back();
    } else if (text.starts_with(statusWaiting)) {
        m_list.Send({WorkListEvent::Waiting});
    }
}

void WorkListProgress::setMessage(std::string_view text, int kind) {
    if (kind == Message_Main) setStatusName(std::string(text));
    if (kind != Message_Detail || equalsIgnoringCase(text, m_message)) return;
    m_message = text;
    m_list.Send({WorkListEvent::Message, m_message});
}

void WorkListProgress::setStatusName(const std::string& name) {
    if (equalsIgnoringCase(name, m_statusName)) return;
    m_statusName = name;
    m_list.Send({WorkListEvent::Status, m_statusName});
}

void WorkListProgress::setProgress(double fraction) {
    const double rounded = std::round(fraction * 100) / 100;
    // The negated test drops NaN as well. After 0.5, a report of 0.504 rounds to 0.5 and sends
    // nothing.
    if (!(rounded > m_progress && rounded <= 1)) return;
    m_progress = rounded;
    // A job that is over at once shows no bar.
    if (m_isIndeterminate && (rounded <= 0.01 || rounded >= 1)) return;
    setIndeterminate(false);
    m_list.Send({WorkListEvent::Progress, {}, rounded});
}

void WorkListProgress::setIndeterminate(bool on) {
    if (std::exchange(m_isIndeterminate, on) == on) return;
    m_list.Send({on ? WorkListEvent::IndeterminateBegins : WorkListEvent::IndeterminateEnds});
}

} // namespace lorimel
