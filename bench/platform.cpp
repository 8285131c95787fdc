/*
 * Compares calls posted to the main thread and notifications with Qt's own queued calls and
 * signals. Both sides of a pair do the same trivial work, raising a counter, so the difference
 * lies in the delivery.
 */
#include <QCoreApplication>
#include <QObject>

#include "Ratio.h"
#include "platform/MainQueue.h"
#include "platform/NotificationCentre.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

class Source : public QObject {
    Q_OBJECT
  public:
  Q_SIGNALS:
    void changed(const QVariantMap& info);
};

const Ratio post(
    "post 1,000 calls to the main thread", 1.5,
    [](benchmark::State& state) {
        int count = 0;
        for (auto _ : state) {
            for (int i = 0; i < 1000; ++i) MainQueue::post([&] { ++count; });
            // Runs the posted calls within the measured time, and before count, to which they
            // refer, is gone.
            QCoreApplication::processEvents();
        }
    },
    "queued Qt calls",
    [](benchmark::State& state) {
        int count = 0;
        QObject receiver;
        for (auto _ : state) {
            for (int i = 0; i < 1000; ++i)
                QMetaObject::invokeMethod(
                    &receiver, [&] { ++count; }, Qt::QueuedConnection);
            QCoreApplication::processEvents();
        }
    });

const Ratio notify(
    "a notification to ten observers", 0,
    [](benchmark::State& state) {
        QObject owner;
        int count = 0;
        for (int i = 0; i < 10; ++i)
            NotificationCentre::add(&owner, u"Bench"_s, nullptr, [&](const auto&) { ++count; });
        for (auto _ : state) NotificationCentre::post(u"Bench"_s, &owner);
    },
    "a Qt signal with ten slots",
    [](benchmark::State& state) {
        Source source;
        int count = 0;
        // The slot takes no argument, which Qt allows, and the call is direct, since sender and
        // receiver share a thread.
        for (int i = 0; i < 10; ++i) QObject::connect(&source, &Source::changed, &source, [&] { ++count; });
        for (auto _ : state) Q_EMIT source.changed({});
    });

} // namespace

#include "platform.moc"
