/*
 * Measures the stack that is left and runs functions on a thread with a stack of a chosen size.
 */
#include "jobs/Thread.h"

#include <pthread.h>

#include <QThread>
#include <memory>

namespace lorimel {

std::size_t VQThreadStackRemaining() {
    // The lowest address of the stack, looked up once for each thread. The stack grows down
    // towards it, so the distance from the current frame is what is left.
    thread_local const char* const end = [] {
        pthread_attr_t attributes;
        void* address = nullptr;
        std::size_t size = 0;
        if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
            pthread_attr_getstack(&attributes, &address, &size);
            pthread_attr_destroy(&attributes);
        }
        return static_cast<const char*>(address);
    }();
    return static_cast<const char*>(__builtin_frame_address(0)) - end;
}

bool VQThreadLiteRunProcT(std::size_t stackSize, const std::function<void()>& function) {
    bool ran = false;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        if (stackSize > 0 && VQThreadStackRemaining() <= stackSize / 10 * 9) return;
        try {
            function();
            // Set only after a normal return. An exception must not leave the thread, so it shows
            // as false.
            ran = true;
        } catch (...) {
        }
    }));
    thread->setStackSize(unsigned(stackSize));
    thread->start();
    thread->wait();
    return ran;
}

} // namespace lorimel
