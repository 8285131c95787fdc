#include <cstdint>
#include <filesystem>

#include "appinfo/Notices.h"
#include "appinfo/RemoteConfiguration.h"
#include "appinfo/StatusBarLinks.h"
#include "files/Settings.h"
#include "platform/Clock.h"
#include "platform/SettingsStore.h"

using namespace lorimel;

// Takes any bytes as the remote configuration and makes of them all that the program does.

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    std::string folder = std::filesystem::temp_directory_path() / "fuzz-appinfo-XXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    SettingsStore::replaceShared(
        std::make_shared<SettingsStore>(QString::fromStdString(folder + "/settings")));
    static const auto* const batch = new SettingsStore::Batch; // never ends: no setting reaches the disk
    VQSettingSet("Services", "Configuration", "http://127.0.0.1:1");
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    constexpr char domain[] = "VQBaseAppInfoSetting";
    // With a first pair the copy is taken, and no server is asked.
    const std::string text = "first=1\n" + std::string(reinterpret_cast<const char*>(data), size);
    VQSettingSetData(domain, "VQBaseAppInfoSettingData", text);
    VQSettingSet(domain, "VQBaseAppInfoSettingTimeStamp", std::to_string(Clock::now().toSecsSinceEpoch()));
    VQAppThankPageShow();
    VQBaseAppInfoNetworkLoadStored("app");
    for (const VQAppLink& link : VQBaseAppInfoNetworkLinksForTag("main"))
        VQBaseAppInfoNetworkLinkOpen(link.tag);
    VQBaseAppInfoNetworkLinkAdvCtx statusBar;
    if (const auto link = statusBar.select()) statusBar.clickRegister(link->link);
    endRemoteConfiguration();
    return 0;
}
