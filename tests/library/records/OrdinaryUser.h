#pragma once

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <functional>
#include <thread>

namespace lorimel {

// Runs a part of a test on a thread that needs permissions, even when root runs the tests.
inline void asOrdinaryUser(const std::function<void()>& part) {
    std::thread([&] {
        __user_cap_header_struct header = {_LINUX_CAPABILITY_VERSION_3, 0};
        const __user_cap_data_struct none[2] = {};
        syscall(SYS_capset, &header, none);
        part();
    }).join();
}

} // namespace lorimel
