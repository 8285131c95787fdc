#pragma once

#include <QObject>
#include <QPointer>
#include <utility>

namespace lorimel {

// The function as long as its receiver lives, then nothing. Without a receiver (null) it is for anybody.
template <typename Function>
auto heardBy(QObject* receiver, Function function) {
    return [isForAnybody = !receiver, receiver = QPointer(receiver),
            function = std::move(function)](auto&&... arguments) mutable {
        if (isForAnybody || receiver) function(std::forward<decltype(arguments)>(arguments)...);
    };
}

} // namespace lorimel
