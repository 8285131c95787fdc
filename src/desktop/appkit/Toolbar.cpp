/*
 * Shows several commands as one toolbar item and puts together the title of an item. Each button
 * is bound to its own QAction, so label, icon and enabled state follow that action without any
 * code here. The group keeps plain pointers to the commands and uses them for each new widget and
 * title, so they must outlive it.
 */
#include "appkit/Toolbar.h"

#include <QHBoxLayout>
#include <QToolButton>
#include <algorithm>

#include "appkit/Menus.h"

namespace lorimel {

ToolbarItemGroup::ToolbarItemGroup(const QString& identifier, const QList<QAction*>& subitems,
                                   QObject* parent)
    : QWidgetAction(parent), m_subitems(subitems) {
    setObjectName(identifier);
}

QWidget* ToolbarItemGroup::createWidget(QWidget* parent) {
    auto* row = new QWidget(parent);
    auto* layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // Null when the parent is no toolbar; the buttons then keep their default style and size.
    const auto* toolbar = qobject_cast<QToolBar*>(parent);
    for (QAction* subitem : m_subitems) {
        auto* button = new QToolButton(row);
        button->setDefaultAction(subitem);
        button->setAutoRaise(true);
        // A click leaves the keyboard focus where it was.
        button->setFocusPolicy(Qt::NoFocus);
        layout->addWidget(button);
        if (!toolbar) continue;
        button->setToolButtonStyle(toolbar->toolButtonStyle());
        button->setIconSize(toolbar->iconSize());
        // The signals report later changes only, hence the values copied above.
        connect(toolbar, &QToolBar::toolButtonStyleChanged, button, &QToolButton::setToolButtonStyle);
        connect(toolbar, &QToolBar::iconSizeChanged, button, &QToolButton::setIconSize);
    }
    return row;
}

QString VQNSToolbarItemTitle(const QAction* item, const QString& separator) {
    const auto* group = qobject_cast<const ToolbarItemGroup*>(item);
    if (!group) return menuItemTitle(item);
    QStringList titles;
    for (const QAction* subitem : group->subitems()) titles += menuItemTitle(subitem);
    // An empty title would leave a stray separator: "A", "", "B" becomes "A/B" and not "A//B".
    titles.removeAll(QString());
    return titles.join(separator);
}

} // namespace lorimel
