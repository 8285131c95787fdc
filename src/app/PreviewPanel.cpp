/*
 * Shows the cover, the tags and the facts of the current song in a tool window that exists once.
 * Showing the panel or moving the focus to another window makes it follow that window's table,
 * whose signal then leads to showCurrentSong(). That writes the tags at once and puts off reading
 * the file until the rows come to rest. read() runs one job at a time, and its result fills in the
 * cover, the format and the duration, or is dropped when the song has changed in the meantime.
 */
#include "app/PreviewPanel.h"

#include <QApplication>
#include <QDesktopServices>
#include <QFile>
#include <QFormLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QUrl>
#include <QVBoxLayout>
#include <QWindow>

#include "app/Icons.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appkit/TextFields.h"
#include "appkit/Views.h"
#include "files/Path.h"
#include "jobs/Job.h"
#include "platform/MainQueue.h"
#include "view/VQTagLibTableView.h"
#include "windows/CornerOnScreen.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr double largestPartOfScreen = 0.85; // the desktop has a frame and panels
constexpr int coverSize = 260, margin = 16, cornerRadius = 6;
constexpr int placeholderSize = 96;
constexpr double placeholderOpacity = 0.25;
constexpr int placeMargin = 40;
constexpr int restMs = 40; // a held arrow key runs past many rows

// What a reading job brings back: its own copy of the song with the facts of the sound, and the
// cover in the size of the view.
struct Details {
    Song song;
    QImage cover;
};

QString fileName(const std::string& path) {
    return QFile::decodeName(VQPath::GetFullFileNameFromPath(path).c_str());
}

VQNSTextFieldTrackingArea* makeLine(double fontScale = 1, bool isBold = false) {
    auto* line = new VQNSTextFieldTrackingArea;
    QFont font = line->font();
    font.setPointSizeF(font.pointSizeF() * fontScale);
    font.setBold(isBold);
    line->setFont(font);
    // The layout ignores the width that the text would like, so a long title does not widen the
    // panel.
    line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    line->setMinimumHeight(line->fontMetrics().height()); // the panel keeps its height without a text
    return line;
}

void write(VQNSTextFieldTrackingArea* line, const QString& text) {
    line->setStringValue(text);
    line->setToolTip(plainToolTip(text));
}

} // namespace

class CoverView : public QWidget {
  public:
    QSize sizeHint() const override { return {coverSize, coverSize}; } // less on a low screen

    void setCover(const QImage& cover) {
        m_cover = cover;
        update();
    }

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
        QRectF area = rect();
        if (!m_cover.isNull()) {
            // A cover of 400 by 200 in a view of 260 by 260 becomes 260 by 130 and starts 65
            // pixels below the top.
            area.setSize(QSizeF(m_cover.size()).scaled(area.size(), Qt::KeepAspectRatio));
            area.moveCenter(QRectF(rect()).center());
        }
        // The path follows the area of the cover and not the whole view, so a cover that is not
        // square has round corners, too.
        QPainterPath frame;
        frame.addRoundedRect(area, cornerRadius, cornerRadius);
        painter.setClipPath(frame);
        if (!m_cover.isNull()) {
            painter.drawImage(area, m_cover);
            return;
        }
        painter.fillRect(area, palette().color(QPalette::Base));
        QRect symbol(0, 0, placeholderSize, placeholderSize);
        symbol.moveCenter(rect().center());
        painter.setOpacity(placeholderOpacity);
        appSymbol("song").paint(&painter, symbol);
    }

  private:
    QImage m_cover;
};

PreviewPanel::PreviewPanel()
    : QWidget(nullptr, Qt::Tool),
      m_cover(new CoverView),
      m_title(makeLine(1.25, true)),
      m_artist(makeLine()),
      m_album(makeLine()),
      m_file(makeLine()),
      m_format(makeLine()),
      m_duration(makeLine()),
      m_open(new QPushButton(u"Open"_s)) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    // A panel that is still open does not keep the program running after its last window has
    // closed.
    setAttribute(Qt::WA_QuitOnClose, false);
    m_open->setToolTip(u"Open the file in its default program."_s);
    connect(m_open, &QPushButton::clicked, this, &PreviewPanel::open);

    auto* facts = new QFormLayout;
    facts->addRow(u"File:"_s, m_file);
    facts->addRow(u"Format:"_s, m_format);
    facts->addRow(u"Duration:"_s, m_duration);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(margin, margin, margin, margin);
    layout->addWidget(m_cover);
    layout->addSpacing(margin / 2);
    for (QWidget* line : {m_title, m_artist, m_album}) layout->addWidget(line);
    layout->addSpacing(margin / 2);
    layout->addLayout(facts);
    layout->addSpacing(margin / 2);
    layout->addWidget(m_open, 0, Qt::AlignRight);

    // The focus can move to another window without any signal from the table that is followed. A
    // hidden panel does nothing here and catches up in showEvent().
    connect(qApp, &QApplication::focusChanged, this, [this] {
        const auto* top = isVisible() ? VQTagLibTableWindowController::topController() : nullptr;
        if (top && top->tableView() != m_table) follow(top->tableView());
    });
}

void PreviewPanel::toggle() {
    // The pointer turns null when the panel is deleted, and the next call builds and places a new
    // one.
    static QPointer<PreviewPanel> panel;
    if (!panel) {
        panel = new PreviewPanel;
        panel->place();
    }
    panel->setVisible(!panel->isVisible());
}

void PreviewPanel::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (const auto* top = VQTagLibTableWindowController::topController()) follow(top->tableView());
}

// In the lower right corner of the window that has the keyboard, where rows seldom reach; afterwards where
// the user has put it.
void PreviewPanel::place() {
    const auto* top = VQTagLibTableWindowController::topController();
    if (!top) return;
    const QWidget* window = top->window()->window();
    const QRect screen = window->screen()->availableGeometry();
    // Each side is limited by itself: on a screen with 1000 free pixels of height the panel gets
    // 850 at most.
    setFixedSize(sizeHint().boundedTo(screen.size() * largestPartOfScreen));
    const QSize room = size() + QSize(placeMargin, placeMargin); // for its frame, too
    // With the window's lower right corner at (1199, 799), a panel of 300 by 500 needs room for
    // 340 by 540 and starts at (859, 259).
    const QPoint corner = window->geometry().bottomRight() - QPoint(room.width(), room.height());
    move(cornerOnScreen(corner, room, screen));
}

void PreviewPanel::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape) hide();
}

// The table keeps the keyboard, so that the arrow keys go on to the next song.
bool PreviewPanel::eventFilter(QObject*, QEvent* event) {
    // keyPressEvent() hides the panel on Escape. That it is no longer visible therefore tells that
    // the key has been used up, and the table must not see it; other keys go on to the table.
    if (event->type() != QEvent::KeyPress || !isVisible()) return false;
    keyPressEvent(static_cast<QKeyEvent*>(event));
    return !isVisible();
}

// ---- Which song

void PreviewPanel::follow(VQTagLibTableView* table) {
    // The old table has to be let go first, even when it is the same one: showEvent() may pass the
    // table that is already followed, and each showing would add one more connection.
    if (m_table) {
        m_table->disconnect(this);
        m_table->tableView()->removeEventFilter(this);
    }
    m_table = table;
    table->tableView()->installEventFilter(this);
    connect(table, &VQTagLibTableView::commandsMayHaveChanged, this, &PreviewPanel::showCurrentSong);
    // Without its table the panel has nothing to follow. By then it must not touch the table any
    // more, and m_table turns null by itself.
    connect(table, &QObject::destroyed, this, &PreviewPanel::hide);
    // windowHandle() is null until the native window has been created, so follow() is called only
    // for a panel that is being shown or is visible.
    windowHandle()->setTransientParent(table->window()->windowHandle()); // stays above it
    showCurrentSong();
}

void PreviewPanel::showCurrentSong() {
    if (!isVisible() || !m_table) return;
    const VQTagLibRecordPtr record = m_table->table().currentRecord();
    if (!record) return clear();
    const Song song = record->song();
    // The cover and the facts stay valid while the record, the path and the image are the same. An
    // edited title thus rewrites the lines without reading the file again.
    const bool isSameFile = m_record.lock() == record && m_song.path() == song.path() &&
                            !m_song.differences(song).contains("image");
    const QString title = song.text("title"), name = song.text("filename");
    setWindowTitle(shownText(name));
    write(m_title, title.isEmpty() ? name : title);
    write(m_artist, song.text("artist"));
    write(m_album, song.text("album"));
    write(m_file, fileName(song.path()));
    m_open->setEnabled(true);
    // These are set before the early return, so that the next comparison is with the latest state
    // of the song, and open() and read() use its current path.
    m_record = record;
    m_song = song;
    if (isSameFile) return;
    // Each new song starts the wait again: when rows pass every 20 ms, nothing is read until 40 ms
    // after the last one.
    MainQueue::cancel(this, u"read"_s);
    MainQueue::after(this, u"read"_s, restMs, [this] { read(); });
}

void PreviewPanel::clear() {
    // Without a record, the result of a job that is still running is dropped when it arrives.
    m_record.reset();
    m_song = {};
    setWindowTitle(u"Preview"_s);
    m_cover->setCover({});
    for (auto* line : {m_title, m_artist, m_album, m_file, m_format, m_duration}) write(line, {});
    m_open->setEnabled(false);
}

// ---- What has to be read from the file, one after the other

void PreviewPanel::read() {
    // While a job runs, a call only marks its result as outdated. If the user goes from song A to
    // B and then C during the reading of A, both calls set the mark, and the end of A starts a
    // single job for C.
    m_isOutdated = m_isReading;
    if (m_isReading) return;
    m_isReading = true;
    // The job gets a copy of the song, because m_song may change while it runs, and it must be
    // mutable for readSound() to fill that copy. The size is in device pixels: a ratio of 2 asks
    // for 520.
    const auto readDetails = [song = m_song, size = int(coverSize * devicePixelRatioF())]() mutable {
        if (!song.hasSound()) song.readSound();
        return Details{song, song.picture().image({size, size})};
    };
    runBehind(this, readDetails, [this](const Outcome<Details>& outcome) {
        m_isReading = false;
        // This comes before the widgets are touched, so the cover of a song that has been left
        // never appears beside the tags of the next.
        if (m_isOutdated) return read();
        if (!m_record.lock() || !outcome.value) return;
        m_cover->setCover(outcome.value->cover);
        write(m_format, outcome.value->song.fact(u"audioFormat"_s).toString());
        write(m_duration, outcome.value->song.fact(u"duration"_s).toString());
    });
}

void PreviewPanel::open() const {
    QDesktopServices::openUrl(QUrl::fromLocalFile(QFile::decodeName(m_song.path().c_str())));
}

} // namespace lorimel
