#pragma once

#include <QPointer>
#include <QVariantMap>
#include <QWidget>
#include <atomic>
#include <functional>
#include <memory>
#include <vector>

#include "commands/Table.h"
#include "records/VQTagLibRecordArrayController.h"
#include "table/VQTagLibTableContentView.h"
#include "windows/Responder.h"

class QMenu;
class VQTagLibTableWindowDropZoneInterface;

// The records of one window as a spreadsheet: the content view with its columns, a place for the find bar
// above it, the drop zone over an empty table, and every command that works on the records. A command `save`
// has its validator `saveAccessible` beside it; menus, toolbar and keys reach both by name.
class VQTagLibTableView : public QWidget, public CommandTarget {
    Q_OBJECT

  public:
    explicit VQTagLibTableView(QWidget* parent = nullptr);
    ~VQTagLibTableView() override;
    void cleanup();

    using Records = VQTagLibRecordArrayController::Records;

    VQTagLibTableContentView* tableView() const;
    VQTagLibRecordArrayController* recordController() const;
    lorimel::Table& table() const;

    // ---- VQTagLibTableView_Reports

    enum MessageFlags : unsigned { KeepShortMessageCase = 1 };
    void postMessageWithTitle(const QString& title, const QString& shortMessage, const QString& message,
                              int priority = 3, unsigned flags = 0);
    void report(const lorimel::Report& report) const;

    // ---- VQTagLibTableView_Loading

    void loadFiles(const std::vector<std::string>& paths);
    void loadNewObjects(const Records& records);
    void reloadArrangedObjects();
    bool needsLoadingAudioPropertiesOfObjects(const Records& records) const;
    // False: nothing is missing, and the block is left to the caller.
    bool loadAudioPropertiesWithCompletionBlock(std::function<void()> completion);
    bool loadAudioPropertiesOfObjects(const Records& records, std::function<void()> completion);

    // ---- VQTagLibTableView_Saving

    using SaveCompletion = std::function<void(bool success)>;
    void saveObjects(const Records& records, bool notify, SaveCompletion completion);
    void saveObjectsModified(const Records& records, bool notify, SaveCompletion completion);
    void saveObjectsForce(const Records& records, bool notify, SaveCompletion completion);
    void saveObjectsWithStrippingTags(const Records& records, bool notify, SaveCompletion completion);

    // ---- VQTagLibTableView_Panels: choosing and dropping files

    using PathsBlock = std::function<void(const std::vector<std::string>&)>;
    struct PanelTexts {
        QString prompt, message;
        std::string directory; // in which it begins
    };
    static void browseForFilesWithWindow(QWidget* window, PathsBlock completion);
    static void browseForFileWithPrompt(QWidget* window, const PanelTexts& texts,
                                        PathsBlock completion); // no path when the user gave up
    static void browseForFolderWithPrompt(QWidget* window, const PanelTexts& texts,
                                          std::function<void(const std::string&)> completion);
    static void dragDropViewHideAtNextLaunch();
    void setDropZone(VQTagLibTableWindowDropZoneInterface* dropZone);
    void dragDropViewUpdateAppearanceAnimated(bool animated);
    void dragDropViewHideAnimated(bool animated);
    bool dragDropViewIsVisible() const;

    // ---- VQTagLibTableView_Selection

    Records selectedObjects() const;
    VQTagLibRecordPtr lastSelectedObject() const;
    std::string lastSelectedObjectFilePath() const; // empty unless the file is there
    void selectObjects(const Records& records);
    QStringList selectedValuesWithIdentifer(const QString& key, bool nonempty, bool unique) const;
    bool hasEditableSelection() const;
    bool isCurrentCellEditable() const;
    void performOperationAndRestoreSelection(const std::function<void()>& operation, unsigned flags = 0);

    // ---- VQTagLibTableView_Columns

    QStringList identifiersOfVisibleColumns() const;
    QStringList identifiersOfVisibleSearchableColumns() const;
    QStringList identifiersOfVisibleEditableColumns() const;
    QStringList identifiersOfVisibleEditableSearchableColumns() const;
    QStringList identifiersOfVisibleEditableColumnsReadOnlyEmptyStartingWith(const QString& identifier) const;
    QStringList selectionIdentifiersAmong(const QStringList& identifiers, int& startRow, int& endRow,
                                          bool allIfSingleSelection) const;
    bool hasVisibleAudioPropertyColumns() const;
    QString titlesOfColumnsSeparatedByComma(const QStringList& identifiers) const;
    QString titlesOfColumnsSeparatedByCommaSupportingAutoComplete() const;
    void showColumnsWithIdentifiers(const QStringList& identifiers, int toIndex = 0);
    void autoSizeColumn(const QString& identifier);

    // ---- table/commands: validation

    Q_INVOKABLE bool validateItem(QAction* item) const;
    bool answersCommand(const QString& name) const override;
    bool isCommandPossible(const QString& name) const override;
    void runCommand(const QString& name, QObject* sender) override;

    // ---- table/commands: files

    Q_INVOKABLE void load(QObject* sender);
    Q_INVOKABLE void reload(QObject* sender);
    Q_INVOKABLE void save(QObject* sender);
    Q_INVOKABLE void saveForce(QObject* sender);
    Q_INVOKABLE void stripTagsOfSelectedRows(QObject* sender);
    Q_INVOKABLE bool stripTagsOfSelectedRowsAccessible() const;
    Q_INVOKABLE void showFileInFinder(QObject* sender);
    Q_INVOKABLE bool showFileInFinderAccessible() const;

    // ---- table/commands: selection and clipboard

    Q_INVOKABLE void cut(QObject* sender);
    Q_INVOKABLE bool cutAccessible() const;
    Q_INVOKABLE void copy(QObject* sender);
    Q_INVOKABLE bool copyAccessible() const;
    Q_INVOKABLE void copyFile(QObject* sender);
    Q_INVOKABLE bool copyFileAccessible() const;
    Q_INVOKABLE void paste(QObject* sender);
    Q_INVOKABLE bool pasteAccessible() const;

    // ---- table/commands: cells and rows

    Q_INVOKABLE void deleteSelectedContent(QObject* sender);
    Q_INVOKABLE bool deleteSelectedContentAccessible() const;
    Q_INVOKABLE void editCurrentCell(QObject* sender);
    Q_INVOKABLE bool editCurrentCellAccessible() const;
    Q_INVOKABLE void removeSelectedRows(QObject* sender);
    Q_INVOKABLE bool removeSelectedRowsAccessible() const;
    Q_INVOKABLE void removeSelectedRowsAndMoveToTrash(QObject* sender);
    Q_INVOKABLE bool removeSelectedRowsAndMoveToTrashAccessible() const;
    Q_INVOKABLE void moveRowUp(QObject* sender);
    Q_INVOKABLE bool moveRowUpAccessible() const;
    Q_INVOKABLE void moveRowDown(QObject* sender);
    Q_INVOKABLE bool moveRowDownAccessible() const;
    int removeRecords(const Records& records); // without a word; answers how many were there

    // Gives each selected cell of the column a value of its own.
    void commitToSelection(const QString& identifier, const QString& commitType, const QVariant& object);

    // Runs a change of many cells; with one cell selected it first offers to select all.
    enum PromptFlags : unsigned {
        AllEditableColumns = 0x01,
        NoColumns = 0x02,
        EmptyIsNoError = 0x04,
        NoReport = 0x08,
        RowMode = 0x10,
        NoPrompt = 0x20,
    };
    using PromptedOperation = std::function<void(const QStringList& identifiers, int startRow, int endRow,
                                                 std::function<void(int changed)> completion)>;
    void performWithSelectionPrompt(const QString& title, unsigned flags, PromptedOperation operation);

    // ---- table/commands: menus

    QMenu* cellContextMenuForColumn(int column, int row);

    // ---- the find bar; the table works without it

    bool textFinderPanelIsVisible() const;
    bool textFinderPanelFilterHasEffect() const;
    void setTextFinderFilter(bool on);

  Q_SIGNALS:
    void commandsMayHaveChanged(); // the toolbar asks its commands again

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

  private:
    QWidget* pageWindow() const; // where its sheets are shown
    void setupContentViewBlocks();
    void recordsHaveChanged();
    bool keyHandlerBlockImpl(QKeyEvent* event);

    // Loading and saving.
    void adjustColumnWidthsSoon();
    void filesWereLoaded(const lorimel::Outcome<lorimel::OpenedSongs>& outcome, bool wasFiltered);
    void reloadArrangedObjectsStep2();
    void saveObjectsEx(const Records& records, bool notify, SaveCompletion completion,
                       std::function<bool(lorimel::Song&)> save,
                       lorimel::Report (*about)(int saved, int failed, int renameFailed),
                       const QString& title, const lorimel::SaveTexts& texts);

    // Commands.
    static QString fileNameOfOnly(const Records& records);
    void recordUsageOfSelectedColumns(const char* event) const;
    Records stillInTable(Records records) const;
    int copyImpl(bool keepsPictures);
    void removeRecordsAndReport(const Records& records);
    void moveToTrash(const Records& records);
    void moveSelectedRows(int direction);
    void runPromptedOperation(const QString& title, unsigned flags, const PromptedOperation& operation,
                              bool extend);

    // Reports.
    void showReport(const lorimel::Report& report);
    void showReportAtCell(const lorimel::Report& report);

    struct Private;
    std::unique_ptr<Private> d;
};

// The placeholder over an empty table; the application makes it.
class VQTagLibTableWindowDropZoneInterface {
  public:
    virtual ~VQTagLibTableWindowDropZoneInterface() = default;
    virtual QWidget* widget() = 0;
    virtual void setButtonAction(std::function<void()> action) = 0;
    virtual void setImportAction(std::function<void()> action) = 0; // from the music library
    virtual void setDropAction(VQTagLibTableView::PathsBlock action) = 0;
    virtual void setHidden(bool hidden, bool animated) = 0;
};
