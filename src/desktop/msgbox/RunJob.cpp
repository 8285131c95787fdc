/*
 * Opens a box for a job that has a page and closes it afterwards; without a page the job gets a
 * plain process.
 */
#include "msgbox/RunJob.h"

#include "msgbox/ProgressBoxProcessInterface.h"

namespace lorimel {

ShownJob::ShownJob(QWidget* page, const QString& title) : m_activity(VQProcessUserActivityBegin()) {
    if (!page) {
        process = std::make_unique<VQProcessInterfaceStd>();
        return;
    }
    m_box = VQProgressBoxCreate();
    VQProgressBoxSetIndeterminate(m_box, true);
    VQProgressBoxSetText(m_box, title);
    VQProgressBoxShow(m_box, page);
    process = std::make_unique<VQProgressBoxProcessInterface>(m_box, 0, page);
}

// Runs again from the destructor, so it has to bear being repeated.
void ShownJob::end() {
    VQProgressBoxClose(m_box);
    VQProcessUserActivityEnd(&m_activity);
}

} // namespace lorimel
