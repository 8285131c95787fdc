#pragma once

#include <QString>
#include <string>

namespace lorimel {

// What the program calls itself to the user.
QString VQBundleGetName();
QString VQBundleGetShortVersion();

// What the running program is: set once at start-up, read from any thread.
struct VQBaseAppInfoRecord {
    std::string appName, appKey, appVersion;
    std::string homeURL, supportURL, appStoreURL, storeId;
    std::string companyKey, companyDomain;
    int buildNumber = 0;
};

// What is empty or 0 in the record stays as it is.
void VQBaseAppInfoSet(const VQBaseAppInfoRecord& record);

std::string VQBaseAppInfoGetAppName();
std::string VQBaseAppInfoGetAppKeyLwr(); // in lower case
std::string VQBaseAppInfoGetAppVersion();
std::string VQBaseAppInfoGetHomeURL();
std::string VQBaseAppInfoGetSupportURL();
std::string VQBaseAppInfoGetAppStoreURL();
std::string VQBaseAppInfoGetStoreId();
std::string VQBaseAppInfoGetCompanyKey(); // names the program's folders
std::string VQBaseAppInfoGetCompanyDomain();

// What requests say of themselves: "name/version +home page".
std::string VQBaseAppInfoGetUserAgent();

int VQAppBuildNumber();

// The version of the desktop that the program was designed for. Everything it asks for is there.
namespace VQSystemVersion {

inline constexpr int Major = 11, Minor = 0, Patch = 0;

std::string GetString();

} // namespace VQSystemVersion

} // namespace lorimel
