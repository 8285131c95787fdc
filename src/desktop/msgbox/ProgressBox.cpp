/*
 * Lets a job on any thread drive a window that is touched on the main thread alone. The setters go
 * through show, which applies a change at once on the main thread and otherwise queues it in
 * waiting under the mutex. Showing, hiding and closing go through runOnMain and are posted one by
 * one. The callback given to the window leads to stop, which sets stopPressed for the job to poll.
 * Once window is null, changes to it are skipped.
 */
#include "msgbox/ProgressBox.h"

#include "msgbox/ProgressBoxState.h"
#include "platform/MainQueue.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// The last handle may be dropped by a worker, but widgets have to be deleted on the main thread.
// The pointer is copied, as the state is gone by then.
ProgressBoxState::~ProgressBoxState() {
    if (window) MainQueue::post([window = window] { delete window; });
}

void ProgressBoxState::stop() {
    stopPressed = true;
    // The flag is already set when the block runs. The copy keeps the block alive even if it is
    // replaced during its own call.
    if (const auto block = stopBlock) block();
}

namespace {

using Element = ProgressBoxState::Element;
using Update = ProgressBoxState::Update;

// Tells an end by hide from one by the user or by the window, which count as a stop.
constexpr int endedByProgram = QDialog::Accepted;

// Takes the whole batch under the lock and applies it without, so that workers can go on reporting
// while the window changes. The emptied list makes the next report post again.
void applyWaiting(ProgressBoxState& box) {
    std::vector<Update> updates;
    {
        std::lock_guard lock(box.mutex);
        updates.swap(box.waiting);
    }
    for (const Update& update : updates)
        if (box.window) update.apply(*box.window);
}

// A job may report faster than the window can show: a waiting update gives way to a newer one of its kind.
void addWaiting(std::vector<Update>& waiting, Update update) {
    // A change of the mode also empties the detail text, so nothing may move past it.
    for (size_t i = waiting.size(); i > 0 && waiting[i - 1].element != Element::Mode; --i) {
        // With Text, Mode, Progress waiting, a new Progress replaces the last entry, while a new
        // Text is appended because the search ends at Mode. The newer update goes to the end, so a
        // detail text still lands after a progress whose estimate writes to the same line.
        if (waiting[i - 1].element != update.element) continue;
        waiting.erase(waiting.begin() + ptrdiff_t(i) - 1);
        break;
    }
    waiting.push_back(std::move(update));
}

void show(const VQProgressBox& box, Element element, std::function<void(ProgressWindow&)> apply) {
    if (!box) return;
    if (MainQueue::isMain()) {
        if (box->window) apply(*box->window);
        return;
    }
    std::lock_guard lock(box->mutex);
    // One posted call serves the whole batch. Posting before adding is fine, because applyWaiting
    // needs the mutex held here and so finds the update. The captured handle keeps the state alive
    // until then.
    if (box->waiting.empty()) MainQueue::post([box] { applyWaiting(*box); });
    addWaiting(box->waiting, {element, std::move(apply)});
}

void runOnMain(const VQProgressBox& box, std::function<void(ProgressBoxState&)> change) {
    if (!box) return;
    if (MainQueue::isMain()) return change(*box);
    MainQueue::post([box, change = std::move(change)] { change(*box); });
}

void hide(ProgressBoxState& box) {
    if (box.window && SheetRegistry::isOpen(box.window)) SheetRegistry::end(box.window, endedByProgram);
}

} // namespace

// The window and stopBlock belong to the state, so they hold it weakly; a strong handle in either
// would keep the state alive for good.
VQProgressBox VQProgressBoxCreate() {
    Q_ASSERT(MainQueue::isMain());
    auto box = std::make_shared<ProgressBoxState>();
    const std::weak_ptr<ProgressBoxState> weak = box;
    box->window = new ProgressWindow([weak] {
        if (const auto box = weak.lock()) box->stop();
    });
    box->stopBlock = [weak] { VQProgressBoxSetText(weak.lock(), u"Stopping..."_s); };
    return box;
}

void VQProgressBoxSetText(const VQProgressBox& box, const QString& text) {
    show(box, Element::Text, [text](ProgressWindow& window) { window.text->setStringValue(text); });
}

void VQProgressBoxSetDetailText(const VQProgressBox& box, const QString& text) {
    show(box, Element::Detail, [text](ProgressWindow& window) { window.detailText->setStringValue(text); });
}

void VQProgressBoxSetProgress(const VQProgressBox& box, double fraction) {
    show(box, Element::Progress,
         [fraction](ProgressWindow& window) { window.setProgressWithEstimate(fraction); });
}

void VQProgressBoxSetProgressNoETA(const VQProgressBox& box, double fraction) {
    show(box, Element::Progress, [fraction](ProgressWindow& window) { window.setProgress(fraction); });
}

void VQProgressBoxSetIndeterminate(const VQProgressBox& box, bool indeterminate) {
    show(box, Element::Mode,
         [indeterminate](ProgressWindow& window) { window.setIndeterminate(indeterminate); });
}

void VQProgressBoxShow(const VQProgressBox& box, QWidget* window) {
    const std::weak_ptr<ProgressBoxState> weak = box;
    runOnMain(box, [weak, hasParent = window != nullptr,
                    parent = QPointer<QWidget>(window)](ProgressBoxState& state) {
        // A second show of an open box does nothing. If the parent was deleted before the posted
        // call ran, the box stays hidden instead of standing alone.
        if (!state.window || SheetRegistry::isOpen(state.window) || (hasParent && !parent)) return;
        state.window->setWindowFlag(Qt::WindowDoesNotAcceptFocus, hasParent); // no key is lost between two
        SheetRegistry::attach(parent, state.window, [weak](int code) {
            const auto box = weak.lock();
            if (!box || code == endedByProgram) return;
            // Must be cleared before stop, whose block would otherwise write "Stopping..." into a
            // window that is going away.
            if (code == SheetRegistry::windowClosed)
                box->window = nullptr; // goes with the page, or is half gone
            box->stop();
        });
        state.window->holdKeysOf(parent);
    });
}

void VQProgressBoxHide(const VQProgressBox& box) {
    runOnMain(box, hide);
}

void VQProgressBoxClose(const VQProgressBox& box) {
    runOnMain(box, [](ProgressBoxState& state) {
        // Needs the window, so it comes before the pointer is cleared. With the pointer null,
        // later calls have no effect and the destructor does not delete the window again.
        hide(state);
        if (state.window) state.window->deleteLater(); // and then the keys arrive
        state.window = nullptr;
    });
}

// An empty handle counts as not stopped.
bool VQProgressBoxStopPressed(const VQProgressBox& box) {
    return box && box->stopPressed;
}

} // namespace lorimel
