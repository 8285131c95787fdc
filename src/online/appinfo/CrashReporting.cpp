/*
 * Loads an optional crash reporter library from the program's own folder, starts it, and tells the
 * user if the run before ended in a crash. The library is opened only after its folder and file
 * pass the checks of owner and write permission. If a step fails, the program goes on without a
 * reporter and says nothing.
 */
#include "appinfo/CrashReporting.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include <atomic>

#include "appinfo/WebPages.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "files/Url.h"
#include "platform/AppInfo.h"

namespace lorimel {

namespace {

constexpr char libraryName[] = "libcrashreporter.so";

constexpr char title[] = "{{APPNAME}} had a problem and crashed";
constexpr char message[] =
    "We are sorry that this crash occurred. Our goal is to prevent crashes like this from occurring in the "
    "future.\n\n"
    "Please help us track down and fix this crash by providing detailed information about what you were "
    "doing so that we may reproduce the crash, quickly fix it and provide a workaround for the problem.\n\n"
    "Thanks for your help in improving {{APPNAME}}.\n";

// What the crash reporter offers.
struct Reporter {
    void (*start)(const char* secret);
    bool (*hasCrashed)();
    void (*sendAlways)();

    explicit Reporter(void* library)
        : start(find<decltype(start)>(library, "crash_reporter_start")),
          hasCrashed(find<decltype(hasCrashed)>(library, "crash_reporter_has_crashed")),
          sendAlways(find<decltype(sendAlways)>(library, "crash_reporter_send_always")) {}
    bool isWhole() const { return start && hasCrashed && sendAlways; }

  private:
    template <typename Function>
    static Function find(void* library, const char* name) {
        // dlsym knows names alone, so the pointer types above must match the functions of the
        // library. A name that is not found gives null, which isWhole catches.
        return reinterpret_cast<Function>(dlsym(library, name));
    }
};

void* openLibrary() {
    const std::string folder = VQPrivateFrameworksPath(),
                      library = VQPathJoin::JoinEntry(folder, libraryName);
    // The folder matters as much as the file: whoever may write to it can replace what it holds.
    const bool isTrusted =
        !folder.empty() && isWrittenByInstallerOnly(folder) && isWrittenByInstallerOnly(library);
    return isTrusted ? dlopen(library.c_str(), RTLD_NOW) : nullptr;
}

std::string withName(std::string_view text) {
    return VQStringReplaceAll(text, "{{APPNAME}}", VQBaseAppInfoGetAppName());
}

} // namespace

bool isWrittenByInstallerOnly(const std::string& path) {
    struct stat program, status;
    // stat follows links, so the target is judged. Mode 755 passes and 775 does not, as the group
    // may write; a path that cannot be examined fails.
    return stat("/proc/self/exe", &program) == 0 && stat(path.c_str(), &status) == 0 &&
           (status.st_uid == 0 || status.st_uid == program.st_uid) &&
           (status.st_mode & (S_IWGRP | S_IWOTH)) == 0;
}

void VQCrashReportingStart(const std::function<void(const CrashNotice&)>& show) {
    static std::atomic<bool> isAttempted = false;
    // Set before anything is tried, so a failed attempt is not repeated either.
    if (isAttempted.exchange(true)) return;
    // The handle is never closed, as the reporter's code must stay loaded once it is started.
    void* const library = openLibrary();
    if (!library) return;
    const Reporter reporter(library);
    if (!reporter.isWhole()) return;
    reporter.start(LORIMEL_CRASH_REPORT_KEY);
    if (!reporter.hasCrashed()) return;
    reporter.sendAlways();
    show({withName(title), withName(message), [] { openPage(VQBaseAppInfoGetSupportURL()); }});
}

} // namespace lorimel
