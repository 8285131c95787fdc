#pragma once

#include <QFont>
#include <QPointer>
#include <QString>
#include <QStringList>
#include <QVariant>
#include <functional>
#include <memory>
#include <vector>

#include "commands/Report.h"
#include "records/VQTagLibRecordArrayController.h"

class VQTagLibTableArtworkCache;
class VQTagLibTableCellView;
class VQTagLibTableCellViewText;
class VQTagLibTableContentView;
class VQTagLibTableCellViewPopoverController;

// How an edit ended. Return spreads the value over the selected cells of the column.
enum class VQEditEnd { Return, Tab, Backtab, Escape, FocusLost, Program };

// One column of the table, shown or hidden. Its identifier is the record key of the field. It makes the cell
// views of its cells and keeps those that are not on screen for the next row.
class VQTagLibTableColumn {
  public:
    enum class CellKind { Text, Artwork, Genre, TrackNumber, Multiline, File, TagFormat };
    enum RequestFlags : unsigned {
        ShownText = 0x1,
        SelectedValues = 0x2,
        NonEmpty = 0x4,
        Unique = 0x8,
        SelectedRows = 0x10
    };

    using DataSourceBlock =
        std::function<QVariant(VQTagLibTableCellView&, const QString& key, unsigned request)>;
    using CommitBlock = std::function<void(VQTagLibTableCellView&, VQEditEnd)>;
    using MessageBlock = std::function<void(const lorimel::Report&)>;

    VQTagLibTableColumn(const QString& identifier, CellKind cellKind, VQTagLibRecordArrayController* data);
    virtual ~VQTagLibTableColumn();

    const QString& identifier() const { return m_identifier; }
    virtual bool isText() const { return false; }

    QString title;
    CellKind cellKind;
    bool readOnly = false;
    int minWidth = 20, maxWidth = 2000;
    VQTagLibSortDescriptor sortDescriptorPrototype; // an empty key: not sortable
    DataSourceBlock dataSourceBlock;
    CommitBlock commitBlock;
    MessageBlock messageBlock;

    int width() const { return m_width; }
    void setWidth(
        int width); // within the limits; the header follows, and does not take it for the user's doing

    VQTagLibTableContentView* tableView() const { return m_tableView; }
    void setTableView(VQTagLibTableContentView* view);
    VQTagLibRecordPtr recordAtRow(int row) const;

    // The pool. A view that is handed out must be prepared before it is shown.
    std::unique_ptr<VQTagLibTableCellView> cellViewForRow(int row);
    void prepareCellView(VQTagLibTableCellView& cellView, int row);
    void reuseQueueAddCellView(std::unique_ptr<VQTagLibTableCellView> cellView);
    void reuseQueuePrepare(int count);

  private:
    QString m_identifier;
    int m_width = 100;
    VQTagLibRecordArrayController* m_data;
    VQTagLibTableContentView* m_tableView = nullptr;
    std::vector<std::unique_ptr<VQTagLibTableCellView>> m_cellReuseQueue;
};

class VQTagLibTableColumnText : public VQTagLibTableColumn {
  public:
    using VQTagLibTableColumn::VQTagLibTableColumn;
    bool isText() const override { return true; }

    Qt::Alignment textAlignment = Qt::AlignLeft;
    bool textMultiline = false;
    bool contextMenuHasLoadTagsFromPathsItems = false;

    // The button at the right end of the current cell.
    bool accessoryButtonEnabled = false;
    bool accessoryButtonOnly = false; // the value is edited in no other way
    QString accessoryButtonTooltip;
    QString accessoryButtonContextMenuItemTitle;
    QString accessoryButtonMenuIdentifier; // columns with one identifier share their list of titles
    QStringList accessoryButtonMenuDefaultTitles;
    QString accessoryButtonMenuItemEditListTitle;
    std::function<std::unique_ptr<VQTagLibTableCellViewPopoverController>(VQTagLibTableCellView&)>
        accessoryButtonPopover;

    std::function<bool(VQTagLibTableCellViewText&)> findHighlightBlock; // true: drew the value itself
    std::function<void(VQTagLibTableCellViewText&)> editingStartedBlock;
    std::function<void(VQTagLibTableCellView&, const QString& commitType, const QVariant& object)>
        customCommitBlock;

    using AutoCompletionBlock = std::function<QStringList(VQTagLibTableCellViewText&, const QString& typed)>;
    void setAutoCompletionBlock(AutoCompletionBlock block) { m_autoCompletionBlock = std::move(block); }
    AutoCompletionBlock autoCompletionBlock() const; // none while the setting is off

  private:
    AutoCompletionBlock m_autoCompletionBlock;
};

class VQTagLibTableColumnArtwork : public VQTagLibTableColumn {
  public:
    VQTagLibTableColumnArtwork(const QString& identifier, VQTagLibRecordArrayController* data);
    const std::shared_ptr<VQTagLibTableArtworkCache> thumbnails; // the records drop their own when it changes
};
