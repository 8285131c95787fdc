#pragma once

#include <QAction>
#include <QObject>
#include <QPainter>
#include <QRect>

#include "columns/VQTagLibTableColumn.h"
#include "records/VQTagLibRecord.h"

class QInputEvent;

// One cell that is on screen: it shows one field of one record and paints itself when the table asks. It is
// no widget; the one live editor of the table is lent to it while it is edited.
class VQTagLibTableCellView : public QObject {
    Q_OBJECT

  public:
    // Sides on which the cell borders the outside of the selection.
    enum Edge { BottomEdge = 1, TopEdge = 2, RightEdge = 4, LeftEdge = 8 };

    static std::unique_ptr<VQTagLibTableCellView> make(VQTagLibTableColumn::CellKind kind);
    VQTagLibTableCellView();
    ~VQTagLibTableCellView() override;

    // Where it stands. The column sets all of it before the cell is shown for a row.
    VQTagLibTableContentView* tableView() const;
    VQTagLibTableColumn* tableColumn() const { return m_tableColumn; }
    const QString& identifier() const;
    int row() const { return m_row; }
    const VQTagLibRecordPtr& objectValue() const { return m_record; }
    void prepare(VQTagLibTableColumn* column, int row, const VQTagLibRecordPtr& record);
    void setObjectValue(const VQTagLibRecordPtr& record);
    virtual void cleanup(); // back to how it was made, before it returns to its pool

    // What it shows of the table's state.
    bool readOnly() const { return m_readOnly; }
    bool modified() const { return m_modified; }
    bool selected() const { return m_selected; }
    bool lastSelected() const { return m_lastSelected; } // the current cell
    int selectedEdges() const { return m_selectedEdges; }
    virtual void setSelected(bool selected);
    void setLastSelected(bool lastSelected);
    void setSelectedEdges(int edges);
    void refreshState();

    QRect rect() const; // in the viewport of the table
    virtual void paint(QPainter& painter, const QRect& rect);

    // Editing. One cell of a table edits at a time; an edit ends once.
    void startEditing(QInputEvent* event); // without an event: by program
    bool finishEditing(VQEditEnd reason);  // commits
    void cancelEditing();                  // does not
    virtual void stopEditing() { finishEditing(VQEditEnd::Program); }
    void clearContent();
    void showCannotEditMessage(const QString& verb, const QString& message = {});
    QString replaceMessageKeywords(QString text) const; // "{{TITLE}}"

    // What the table's context menu offers for this cell.
    virtual QList<QAction*> contextMenuSpecialItemsTop(QObject* parent);
    virtual QList<QAction*> contextMenuSpecialItemsBottom(QObject* parent);

    // A click that an element of the cell takes for itself, such as its button.
    virtual bool mousePress(const QPoint& position, Qt::KeyboardModifiers modifiers);
    virtual QString toolTip(const QPoint& position) const;

    // The popover in which the cell is edited. While it is open the cell counts as being edited.
    bool popoverShow(std::unique_ptr<VQTagLibTableCellViewPopoverController> controller);
    bool popoverIsShown() const;
    bool popoverHasJustClosed() const; // by the click that is being handled
    void popoverDismiss();

  protected:
    virtual void updateContent() {}
    virtual bool commitEditingImpl() { return true; }
    virtual void clearContentImpl() {}
    virtual void startEditingImpl(QInputEvent*) {}
    virtual void endEditingImpl() {}
    // True when a tip is shown, which starts the edit later.
    virtual bool showIntroductoryToolTip(QInputEvent*) { return false; }
    virtual QRect popoverAnchor() const { return rect(); }

    bool isEditing() const;
    void requestRedraw();
    void registerAsCurrentEditCell();
    void unregisterAsCurrentEditCell(); // when it is this one
    void paintBackground(QPainter& painter, const QRect& rect) const;

    // Runs the call only while the cell still shows the record that it shows now: a menu or a tip may outlive
    // that.
    std::function<void()> forThisRecord(std::function<void()> call);

  private:
    friend class VQTagLibTableCellViewPopoverController;
    void popoverDidClose();
    void popoverCleanup();

    int columnIndex() const;
    void updateReadOnlyStatus();
    QString reasonForReadOnly() const;
    QColor backgroundColor() const;

    VQTagLibTableColumn* m_tableColumn = nullptr;
    int m_row = -1;
    VQTagLibRecordPtr m_record;
    bool m_initialValueRead = false, m_readOnly = false, m_modified = false, m_selected = false,
         m_lastSelected = false;
    int m_selectedEdges = 0;
    std::unique_ptr<VQTagLibTableCellViewPopoverController> m_popover;
    std::optional<qint64> m_popoverCloseTime;
};
