#pragma once

#include <QPointer>

#include "commands/FindBar.h"
#include "commands/Reports.h"
#include "commands/Table.h"
#include "find/VQTagLibRecordTextFinder.h"

namespace lorimel {

// Finds, replaces and filters in one table, as its find bar and the Find menu ask. It finds in the selected
// cells, or everywhere when there is only one.
class TableFinder final : public QObject, public VQTopBarTextFinderDelegate {
    Q_OBJECT

  public:
    TableFinder(Table& table, FindBar& bar);

    enum Action {
        ShowFind,
        ShowReplace,
        Hide,
        FindNext,
        FindPrevious,
        ReplaceAndFind,
        ReplaceAll,
        UseSelection, // also that of an open edit
    };
    void performTextFinderAction(Action action);

    void showFindInterfaceQuietly() { m_bar.showFindInterface(); }
    bool isVisible() const { return m_finder && m_bar.textFinderPanelVisible(); }
    void hide();
    void setFilter(bool isOn);

  private:
    void topBarTextFinderOnOptions(const VQTextFinderOptions& options,
                                   const VQTextFinderOptions& oldOptions) override;
    void topBarTextFinderOnReplaceCheckbox(bool isOn) override;
    void topBarTextFinderOnTyping() override;
    void topBarTextFinderOnFindText(const QString& text, QWidget* sender) override;
    void topBarTextFinderOnReplaceText(const QString& text, QWidget* sender) override;
    void topBarTextFinderOnNextButton() override { performTextFinderAction(FindNext); }
    void topBarTextFinderOnPrevButton() override { performTextFinderAction(FindPrevious); }
    void topBarTextFinderOnDoneButton() override { performTextFinderAction(Hide); }
    void topBarTextFinderOnReplaceButton() override { performTextFinderAction(ReplaceAndFind); }
    void topBarTextFinderOnReplaceAllButton() override { performTextFinderAction(ReplaceAll); }
    void topBarTextFinderOnMovingFocusOut() override;
    void topBarTextFinderOnLeftField() override;

    void showBar(bool forReplacing);
    void askForReplacement();
    void useTextForFind(const QString& text);
    void findNext();
    void findPrevious();
    void replaceNext();
    void replaceAll();

    VQTagLibRecordTextFinder& finder(); // made when it is first needed
    void prepare() { finder().prepare(searchedColumns()); }
    void setQuery(const QString& text);
    Columns searchedColumns(bool toReplace = false) const;
    SearchedCells searchedCells(const Columns& columns) const;
    SearchedCell startCell(const Columns& columns) const;
    FindScope scope() const;

    void resultHasChanged();
    void selectionHasChanged();
    void countMatches();
    void showCount(int matches, bool areEditable);
    void showFoundCell();

    // When every text that was typed counts, and what it hides is hidden.
    void whenReady(std::function<void(VQTagLibRecordTextFinder& finder)> call);

    Table& m_table;
    FindBar& m_bar;
    QPointer<VQTagLibRecordTextFinder> m_finder;
    std::pair<int, int> m_countedSize; // rows and columns when the whole table was counted last
};

} // namespace lorimel
