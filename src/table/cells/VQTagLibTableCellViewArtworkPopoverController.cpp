/*
 * Shows the whole artwork of a song in a popover and carries out what its buttons stand for.
 * makeView() builds the view with a text in place of the picture and has the picture read
 * separately, so the popover need not wait for it. A button only notes itself and dismisses the
 * popover; commit() then acts on what was noted. Double-clicking the picture counts as Replace.
 */
#include "cells/VQTagLibTableCellViewArtworkPopoverController.h"

#include <QGuiApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>

#include "appinfo/UsageEvents.h"
#include "cells/VQTagLibTableCellViewArtworkImageView.h"
#include "commands/Artwork.h"
#include "text/Dates.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int longestSide = 400;

struct ReadPicture {
    QImage image;
    qsizetype bytes = 0;
};

} // namespace

QWidget* VQTagLibTableCellViewArtworkPopoverController::makeView() {
    const Song song = shown()->song();
    const QSize whole = song.pictureSize();
    // The first step fits the picture into 400 × 400, the second undoes any enlarging: 1000 × 500
    // becomes 400 × 200, while 100 × 50 grows to 400 × 200 and is cut back to 100 × 50.
    const QSize size = whole.scaled(longestSide, longestSide, Qt::KeepAspectRatio).boundedTo(whole);

    auto* view = new QWidget;
    auto* layout = new QVBoxLayout(view);
    auto* imageView = new VQTagLibTableCellViewArtworkImageView(size);
    auto* details =
        new QLabel(u"%1 × %2, "_s.arg(whole.width()).arg(whole.height()) + song.text("imageFormat"));
    // Part of the text comes from the song, and a label would otherwise take what looks like
    // markup for rich text.
    details->setTextFormat(Qt::PlainText);
    layout->addWidget(imageView, 0, Qt::AlignHCenter);
    layout->addWidget(details, 0, Qt::AlignHCenter);
    if (const qsizetype songs = cells().records.size(); songs > 1)
        layout->addWidget(new QLabel(u"Done gives it to all %1 selected songs."_s.arg(songs)), 0,
                          Qt::AlignHCenter);
    layout->addLayout(makeButtons());

    connect(imageView, &VQTagLibTableCellViewArtworkImageView::doubleClicked, this,
            [this] { press(Replace); });
    // The picture is asked for in device pixels: 400 × 200 at a ratio of 2 is 800 × 400.
    runBehind(
        imageView,
        [song, pixels = size * qApp->devicePixelRatio()] {
            const Picture picture = song.picture();
            return ReadPicture{picture.image(pixels), picture.file().size()};
        },
        [imageView, details](const Outcome<ReadPicture>& outcome) {
            // Without a value this is an empty ReadPicture: the null image makes the view say that
            // it cannot be shown, and 0 bytes leave the details as they are.
            const auto [image, bytes] = outcome.value.value_or(ReadPicture());
            imageView->setImage(image);
            if (bytes > 0)
                details->setText(details->text() + ", "_L1 +
                                 QString::fromStdString(VQByteSize::Format(std::uint64_t(bytes))));
        });
    return view;
}

QLayout* VQTagLibTableCellViewArtworkPopoverController::makeButtons() {
    auto* layout = new QHBoxLayout;
    const auto add = [&](const QString& title, const QString& tip, Button button) {
        auto* view = new QPushButton(title);
        view->setToolTip(tip);
        view->setDefault(button == Done);
        connect(view, &QPushButton::clicked, this, [this, button] { press(button); });
        layout->addWidget(view);
        m_buttons.append(view);
    };
    add(u"Delete"_s, u"Remove the artwork from the selected songs."_s, Delete);
    add(u"Save"_s, u"Save the artwork as an image file."_s, Save);
    add(u"Replace"_s, u"Take another image for the selected songs."_s, Replace);
    // Done has to be added last, since popoverDidShow() gives the keyboard to the last button.
    add(u"Done"_s, {}, Done);
    return layout;
}

void VQTagLibTableCellViewArtworkPopoverController::popoverDidShow() {
    moveWithArrows({}, m_buttons);
    m_buttons.last()->setFocus();
}

void VQTagLibTableCellViewArtworkPopoverController::press(Button button) {
    // Noted before the popover goes, as commit() decides by it.
    m_buttonPressed = button;
    dismiss();
}

// None is a commit that would move on to the next cell.
bool VQTagLibTableCellViewArtworkPopoverController::commit(VQEditEnd) {
    switch (m_buttonPressed) {
        case None:
            break;
        case Done:
            // A single song has this artwork already, so there is nothing to spread.
            if (cells().records.size() > 1) spreadArtwork(table(), shown(), cells());
            break;
        case Replace:
            VQUsageEventRecord("ae_lr_cell_popover_image_replace");
            chooseArtwork(table(), shown(), cells());
            break;
        case Save:
            VQUsageEventRecord("ae_lr_cell_popover_image_export");
            exportArtwork(table(), shown());
            break;
        case Delete:
            // This goes to all the cells of the edit, while Save above takes only the song shown.
            setArtwork(table(), cells(), {});
            break;
    }
    return false;
}

} // namespace lorimel
