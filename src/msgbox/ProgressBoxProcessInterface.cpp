/*
 * Passes the reports of a job on to a progress box and asks the box whether to stop. The texts
 * last sent are kept, so that repeats do not reach the box.
 */
#include "msgbox/ProgressBoxProcessInterface.h"

#include "core/Characters.h"

bool VQProgressBoxProcessInterface::isStopRequested() {
    return !m_box || VQProgressBoxStopPressed(m_box);
}

void VQProgressBoxProcessInterface::setStatus(std::string_view text) {
    if (text.starts_with(kVQStatusWaiting)) setMessage("Waiting...", VQMessage_Waiting);
}

void VQProgressBoxProcessInterface::setMessage(std::string_view text, int kind) {
    const bool isMain = kind == VQMessage_Main;
    // Waiting and detail messages share the second line, so each replaces the other.
    if (!isMain && kind != VQMessage_Detail && kind != VQMessage_Waiting) return;
    std::string& shown = isMain ? m_mainText : m_detailText;
    if (VQStrCaseEqual(shown, text)) return;
    shown = text;
    const QString line = QString::fromUtf8(text);
    isMain ? VQProgressBoxSetText(m_box, line) : VQProgressBoxSetDetailText(m_box, line);
}

void VQProgressBoxProcessInterface::beginIndeterminate() {
    // Without this, setMessage would take the same detail for a repeat and leave the line empty.
    m_detailText.clear(); // the box does so too
    VQProgressBoxSetIndeterminate(m_box, true);
}

void VQProgressBoxProcessInterface::setProgress(double fraction) {
    m_flags& WithoutEstimate ? VQProgressBoxSetProgressNoETA(m_box, fraction)
                             : VQProgressBoxSetProgress(m_box, fraction);
}
