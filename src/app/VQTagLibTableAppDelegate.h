#pragma once

#include <QAction>
#include <QObject>
#include <string>

#include "platform/AppInfo.h"
#include "windows/WindowFrame.h"

namespace lorimel {

// Answers the commands that are for the program and not for one window.
class VQTagLibTableAppDelegate : public QObject {
    Q_OBJECT

  public:
    explicit VQTagLibTableAppDelegate(const VQBaseAppInfoRecord& product);

    Q_INVOKABLE void newWindow(QObject* sender);
    Q_INVOKABLE void newTab(QObject* sender);
    Q_INVOKABLE bool newTabAccessible() const;
    Q_INVOKABLE void closeAll(QObject* sender);
    Q_INVOKABLE void terminate(QObject* sender);
    Q_INVOKABLE void stayInFront(QObject* sender);
    Q_INVOKABLE bool stayInFrontAccessible() const { return !WindowFrame::isPlacedByDesktop(); }
    Q_INVOKABLE void exportSelectionOnly(QObject* sender);
    Q_INVOKABLE void toggleAutoComplete(QObject* sender);
    Q_INVOKABLE bool toggleAutoCompleteAccessible() const;
    Q_INVOKABLE void openPreferences(QObject* sender);
    Q_INVOKABLE void clearCaches(QObject* sender);
    Q_INVOKABLE bool clearCachesAccessible() const;
    Q_INVOKABLE bool validateItem(QAction* item);

    // Pages of the product in the web browser; not possible without an address.
    Q_INVOKABLE void openAppInfoURL(QObject* sender);
    Q_INVOKABLE bool openAppInfoURLAccessible() const { return !m_product.homeURL.empty(); }
    Q_INVOKABLE void openSupportURL(QObject* sender);
    Q_INVOKABLE bool openSupportURLAccessible() const { return !m_product.supportURL.empty(); }
    Q_INVOKABLE void openAppStoreURL(QObject* sender);
    Q_INVOKABLE bool openAppStoreURLAccessible() const { return !m_product.appStoreURL.empty(); }
    Q_INVOKABLE void orderFrontStandardAboutPanel(QObject* sender);

  private:
    VQBaseAppInfoRecord m_product;
};

} // namespace lorimel
