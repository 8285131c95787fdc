#pragma once

#include <QPointer>
#include <QWidget>

#include "records/VQTagLibRecord.h"

class QPushButton;

namespace lorimel {

class VQNSTextFieldTrackingArea;
class VQTagLibTableView;

class CoverView;

// The song of the current row: its cover, what it is, and a way to hear it. One panel for all tables, which
// follows the user from row to row and from table to table and leaves the keyboard where it is.
class PreviewPanel : public QWidget {
    Q_OBJECT

  public:
    static void toggle();

  protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    PreviewPanel();
    void place();
    void follow(VQTagLibTableView* table);
    void showCurrentSong();
    void read();
    void clear();
    void open() const;

    QPointer<VQTagLibTableView> m_table;
    std::weak_ptr<VQTagLibRecord> m_record; // the one that is shown, as it was then
    Song m_song;
    bool m_isReading = false, m_isOutdated = false;

    CoverView* m_cover;
    VQNSTextFieldTrackingArea *m_title, *m_artist, *m_album;
    VQNSTextFieldTrackingArea *m_file, *m_format, *m_duration;
    QPushButton* m_open;
};

} // namespace lorimel
