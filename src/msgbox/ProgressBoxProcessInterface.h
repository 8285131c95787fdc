#pragma once

#include <string>

#include "core/ProcessInterface.h"
#include "msgbox/ProgressBox.h"

// Shows what a job reports in a progress box, which stays the caller's. Without a box the job is to stop.
class VQProgressBoxProcessInterface : public VQProcessInterfaceStd {
  public:
    enum Flags : unsigned { WithoutEstimate = 1 };

    explicit VQProgressBoxProcessInterface(VQProgressBox box, unsigned flags = 0)
        : m_box(std::move(box)), m_flags(flags) {}

    bool isStopRequested() override;
    void setStatus(std::string_view text) override;
    void setMessage(std::string_view text, int kind) override;
    void setProgress(double fraction) override;
    void beginIndeterminate() override;
    void endIndeterminate() override { VQProgressBoxSetIndeterminate(m_box, false); }

  private:
    VQProgressBox m_box;
    unsigned m_flags;
    std::string m_mainText, m_detailText; // as last sent to the box
};
