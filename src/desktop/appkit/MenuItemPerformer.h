#pragma once

#include <QAction>
#include <functional>
#include <string>

namespace lorimel {

// Performs the menu items that open a link of the remote configuration. Main thread only.
class VQMenuItemPerformer : public QObject {
    Q_OBJECT

  public:
    static VQMenuItemPerformer& shared();

    void setupMenuItem(QAction* item, int linkTag);

    // Opens the link with the tag; whoever knows the links sets it.
    void setLinkOpener(std::function<void(int linkTag)> opener) { m_opener = std::move(opener); }

    Q_INVOKABLE void menuItemAction(QObject* sender);

  private:
    friend void VQMenuItemPerformerSetUsageEventName(std::string name);

    std::function<void(int linkTag)> m_opener;
    std::string m_usageEventName;
};

// The usage event that each choice of such an item records; an empty name is none.
void VQMenuItemPerformerSetUsageEventName(std::string name);

} // namespace lorimel
