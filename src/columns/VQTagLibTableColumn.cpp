#include "columns/VQTagLibTableColumn.h"

#include <algorithm>

#include "cells/VQTagLibTableArtworkCache.h"
#include "core/Settings.h"
#include "table/VQTagLibTableContentView.h"

namespace {

constexpr int preparedCellViews = 256;

}

VQTagLibTableColumn::VQTagLibTableColumn(const QString& identifier, CellKind cellKind,
                                         VQTagLibRecordArrayController* data)
    : cellKind(cellKind), m_identifier(identifier), m_data(data) {}

VQTagLibTableColumn::~VQTagLibTableColumn() = default;

void VQTagLibTableColumn::setWidth(int width) {
    m_width = std::min(std::max(width, minWidth), maxWidth);
    if (m_tableView) m_tableView->columnWidthDidChange(*this);
}

void VQTagLibTableColumn::setTableView(VQTagLibTableContentView* view) {
    m_tableView = view;
}

VQTagLibRecordPtr VQTagLibTableColumn::recordAtRow(int row) const {
    return m_data ? m_data->objectAtIndexSafe(row) : nullptr;
}

std::unique_ptr<VQTagLibTableCellView> VQTagLibTableColumn::cellViewForRow(int) {
    if (m_cellReuseQueue.empty()) return VQTagLibTableCellView::make(cellKind);
    auto cellView = std::move(m_cellReuseQueue.back());
    m_cellReuseQueue.pop_back();
    return cellView;
}

void VQTagLibTableColumn::prepareCellView(VQTagLibTableCellView& cellView, int row) {
    cellView.prepare(this, row, recordAtRow(row));
}

void VQTagLibTableColumn::reuseQueueAddCellView(std::unique_ptr<VQTagLibTableCellView> cellView) {
    if (cellView && m_tableView) m_cellReuseQueue.push_back(std::move(cellView));
}

void VQTagLibTableColumn::reuseQueuePrepare(int count) {
    for (int made = 0; (count < 1 || made < count) && m_cellReuseQueue.size() < preparedCellViews; ++made)
        m_cellReuseQueue.push_back(VQTagLibTableCellView::make(cellKind));
}

VQTagLibTableColumnText::AutoCompletionBlock VQTagLibTableColumnText::autoCompletionBlock() const {
    return VQTableSettingEnableAutoComplete() ? m_autoCompletionBlock : nullptr;
}

VQTagLibTableColumnArtwork::VQTagLibTableColumnArtwork(const QString& identifier,
                                                       VQTagLibRecordArrayController* data)
    : VQTagLibTableColumn(identifier, CellKind::Artwork, data),
      thumbnails(std::make_shared<VQTagLibTableArtworkCache>()) {
    if (data) data->setArtworkCache(thumbnails);
}
