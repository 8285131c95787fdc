#pragma once

#include <QAction>
#include <QToolBar>
#include <QWidgetAction>

namespace lorimel {

// Items of a toolbar. An item is a QAction whose object name is its identifier.

// Commands that stand side by side as one item. Each is a QAction with a label, an icon and a command of its
// own and is enabled by itself; the group is enabled while any of them is.
class ToolbarItemGroup : public QWidgetAction {
    Q_OBJECT

  public:
    ToolbarItemGroup(const QString& identifier, const QList<QAction*>& subitems, QObject* parent);
    const QList<QAction*>& subitems() const { return m_subitems; }

  protected:
    QWidget* createWidget(QWidget* parent) override;

  private:
    QList<QAction*> m_subitems;
};

// The label; for a group those of its commands with the separator between them.
QString VQNSToolbarItemTitle(const QAction* item, const QString& separator);

} // namespace lorimel
