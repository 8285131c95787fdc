#pragma once

#include <QWidget>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "commands/ChooseFiles.h"
#include "commands/Table.h"
#include "view/VQTagLibTableContentView.h"
#include "windows/Responder.h"

class QMenu;

namespace lorimel {

class DropZoneOwner;
class VQTopBarTextFinderView;

// The records of one window as a spreadsheet: the content view with its columns, a place for the find bar
// above it, and the drop zone over an empty table. What happens to the records happens without a view, in the
// commands on its `Table`.
class VQTagLibTableView : public QWidget, public CommandTarget {
    Q_OBJECT

  public:
    explicit VQTagLibTableView(QWidget* parent = nullptr);
    ~VQTagLibTableView() override;
    void cleanup();

    Table& table() const;
    VQTagLibTableContentView* tableView() const;
    VQTopBarTextFinderView* findBar() const;
    VQTagLibRecordArrayController* recordController() const;

    std::optional<NamedCommand> answerCommand(const QString& name) override;

    // ---- VQTagLibTableView_DropZone

    static void dragDropViewHideAtNextLaunch();
    void setDropZone(DropZoneOwner* dropZone);
    void dragDropViewUpdateAppearanceAnimated(bool animated);
    void dragDropViewHideAnimated(bool animated);
    bool dragDropViewIsVisible() const;

    // The menu of a cell.
    QMenu* cellContextMenuForColumn(int column, int row);

  Q_SIGNALS:
    void commandsMayHaveChanged(); // the toolbar asks its commands again

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;

  private:
    void connectTable();
    void connectContentView();
    void recordsHaveChanged();
    void runCommand(const char* name);
    bool keyHandlerBlockImpl(QKeyEvent* event);
    bool leaveForFindBar(int key);
    void showContextMenu(const QPoint& position, int row, int column, bool inHeader);
    void showReport(const Report& report);
    void showReportAtCell(const Report& report);

    struct Private;
    std::unique_ptr<Private> d;
};

// The placeholder over an empty table; the application makes it.
class DropZoneOwner {
  public:
    virtual ~DropZoneOwner() = default;
    virtual QWidget* widget() = 0;
    virtual void setButtonAction(std::function<void()> action) = 0;
    virtual void setImportAction(std::function<void()> action) = 0; // from the music library
    virtual void setDropAction(ChosenFiles action) = 0;
    virtual void setHidden(bool hidden, bool animated) = 0;
};

} // namespace lorimel
