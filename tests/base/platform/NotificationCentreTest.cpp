/*
 * Checks how posts reach observers, which are picked by name and, if one is given, by sender.
 * Observers added with an owner end with it, and the others are removed by token. A post from
 * another thread is delivered through the main thread's events, so sender and owner may die in
 * between.
 */
#include "platform/NotificationCentre.h"

#include <gtest/gtest.h>

#include <thread>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {
const QString name = u"Changed"_s;
}

TEST(NotificationCentre, ObserversChooseNameAndSender) {
    QObject sender, stranger;
    QString heard;
    const auto any =
        NotificationCentre::add(name, nullptr, [&](const auto& n) { heard += n.info[u"x"_s].toString(); });
    const auto one = NotificationCentre::add(name, &sender, [&](const auto&) { heard += u'!'; });

    NotificationCentre::post(name, &sender, {{u"x"_s, u"a"_s}});
    NotificationCentre::post(name, &stranger, {{u"x"_s, u"b"_s}});
    NotificationCentre::post(u"Other"_s, &sender);
    // The first post reaches both observers in the order they were added, giving "a!". The second
    // has another sender and adds only "b".
    EXPECT_EQ(heard, u"a!b"_s);

    NotificationCentre::remove(any);
    NotificationCentre::remove(one);
    NotificationCentre::post(name, &sender);
    EXPECT_EQ(heard, u"a!b"_s);
}

TEST(NotificationCentre, TheDeadAreNeitherCalledNorTakenForSomebodyElse) {
    auto owner = std::make_unique<QObject>();
    auto sender = std::make_unique<QObject>();
    int calls = 0;
    NotificationCentre::add(owner.get(), name, nullptr, [&](const auto&) { ++calls; });
    const auto ofSender = NotificationCentre::add(name, sender.get(), [&](const auto&) { ++calls; });
    const auto any = NotificationCentre::add(name, nullptr, [&](const auto&) { ++calls; });

    // Joined before events run, so the post is queued while its sender is still alive.
    std::thread([&] { NotificationCentre::post(name, sender.get()); }).join();
    sender.reset();
    owner.reset();
    runPendingEvents(); // the queued post finds its sender gone
    EXPECT_EQ(calls, 0);
    // The observer of the dead sender must not turn into one for every sender, so only the last
    // one counts this post.
    NotificationCentre::post(name, nullptr);
    EXPECT_EQ(calls, 1);
    NotificationCentre::remove(ofSender);
    NotificationCentre::remove(any);
}

TEST(NotificationCentre, AnObserverMayRemoveOthersWhileItRuns) {
    int calls = 0;
    // Captured by reference, because the real token exists only after the first observer has been
    // added.
    NotificationCentre::Token second = 0;
    const auto first = NotificationCentre::add(name, nullptr, [&](const auto&) {
        ++calls;
        NotificationCentre::remove(second);
    });
    second = NotificationCentre::add(name, nullptr, [&](const auto&) { calls += 100; });
    NotificationCentre::post(name, nullptr);
    // The first observer removes the second during the same post, so the count is 1 and not 101.
    EXPECT_EQ(calls, 1);
    NotificationCentre::remove(first);
}
