#pragma once

#include <memory>
#include <string>

#include "appkit/TextFields.h"

namespace lorimel {

class VQBaseAppInfoNetworkLinkAdvCtx;

// A link in the status bar that fits what the user has been doing. The remote configuration offers them.
class VQTagLibTableWindowStatusbarTextFieldLink : public VQNSTextFieldLink {
    Q_OBJECT

  public:
    VQTagLibTableWindowStatusbarTextFieldLink();
    ~VQTagLibTableWindowStatusbarTextFieldLink() override;

    // For all windows; remembered.
    static bool isSwitchedOn();
    static void switchOn(bool on);

    // Shows the link that has its turn now, or none.
    void selectLink();
    bool isEmpty() const { return m_address.empty(); }

  private:
    void openAdvLink();

    const std::shared_ptr<VQBaseAppInfoNetworkLinkAdvCtx> m_links;
    const int m_listener;
    std::string m_address;
    qint64 m_firstShown = 0; // in seconds since 1970
};

} // namespace lorimel
