/*
 * Shows one link at a time, chosen by a context that learns from the names of usage events. The
 * constructor subscribes that context to the events, selectLink asks it for a link, and a click is
 * registered with it before the page opens.
 */
#include "app/VQTagLibTableWindowStatusbarTextFieldLink.h"

#include "appinfo/StatusBarLinks.h"
#include "appinfo/UsageEvents.h"
#include "appinfo/WebPages.h"
#include "appkit/Views.h"
#include "files/Settings.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr char settings[] = "VQTagLibTableWindowSetting", switchKey[] = "VQTagLibTableStatusBarLinkField";
constexpr int firstStay = 15; // seconds, however much the user does meanwhile

} // namespace

VQTagLibTableWindowStatusbarTextFieldLink::VQTagLibTableWindowStatusbarTextFieldLink()
    : m_links(std::make_shared<VQBaseAppInfoNetworkLinkAdvCtx>()),
      m_listener(VQUsageEventListenerAdd([links = m_links](const std::vector<std::string>& names) {
          for (const std::string& name : names) links->keywordRegister(name);
      })) {
    connect(this, &VQNSTextFieldLink::clicked, this, &VQTagLibTableWindowStatusbarTextFieldLink::openAdvLink);
}

VQTagLibTableWindowStatusbarTextFieldLink::~VQTagLibTableWindowStatusbarTextFieldLink() {
    VQUsageEventListenerRemove(m_listener);
}

bool VQTagLibTableWindowStatusbarTextFieldLink::isSwitchedOn() {
    return VQSettingGetBool(settings, switchKey, true);
}

void VQTagLibTableWindowStatusbarTextFieldLink::switchOn(bool on) {
    VQSettingSetBool(settings, switchKey, on);
}

void VQTagLibTableWindowStatusbarTextFieldLink::selectLink() {
    const qint64 now = Clock::now().toSecsSinceEpoch();
    // Only the first link is held: shown at second 1000, it stays through 1014 and may change from
    // 1015 on, as m_firstShown is set once.
    if (!isSwitchedOn() || (m_firstShown > 0 && now - m_firstShown < firstStay)) return;
    const auto link = m_links->select();
    // Without a link the address becomes empty, which isEmpty reports and which makes a click do
    // nothing.
    m_address = link ? link->link : std::string();
    if (!link) return;
    if (m_firstShown == 0) m_firstShown = now;
    setStringValue(QString::fromStdString(link->title));
    setToolTip(plainToolTip(stringValue()));
}

void VQTagLibTableWindowStatusbarTextFieldLink::openAdvLink() {
    if (isEmpty()) return;
    m_links->clickRegister(m_address);
    openPage(m_address);
}

} // namespace lorimel
