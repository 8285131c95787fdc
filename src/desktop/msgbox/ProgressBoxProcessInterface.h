#pragma once

#include <QPointer>
#include <mutex>
#include <string>

#include "jobs/ProcessInterface.h"
#include "msgbox/ProgressBox.h"

namespace lorimel {

// Shows what a job reports in a progress box, which stays the caller's. Without a box the job is to stop.
class VQProgressBoxProcessInterface : public VQProcessInterfaceStd {
  public:
    enum Flags : unsigned { WithoutEstimate = 1 };

    // The page is where the box is shown and the job asks.
    explicit VQProgressBoxProcessInterface(VQProgressBox box, unsigned flags = 0, QWidget* page = nullptr)
        : m_box(std::move(box)), m_flags(flags), m_page(page) {}

    bool isStopRequested() override;
    void setStatus(std::string_view text) override;
    void setMessage(std::string_view text, int kind) override;
    void setProgress(double fraction) override;
    void beginIndeterminate() override;
    void endIndeterminate() override { VQProgressBoxSetIndeterminate(m_box, false); }
    bool ask(const JobQuestion& question) override; // the box gives way meanwhile

  private:
    VQProgressBox m_box;
    unsigned m_flags;
    QPointer<QWidget> m_page;

    std::mutex m_mutex;                   // of the texts
    std::string m_mainText, m_detailText; // as last sent to the box
    std::mutex m_question;                // one at a time
};

} // namespace lorimel
