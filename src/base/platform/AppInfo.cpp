/*
 * Keeps one record about the running program and hands out copies of its fields. The record starts
 * with built-in values, and VQBaseAppInfoSet() lays others over them. One mutex guards each
 * access, so shared() is called only with it held.
 */
#include "platform/AppInfo.h"

#include <mutex>

namespace lorimel {

namespace {

constinit std::mutex mutex;

// Created on first use and never destroyed, so threads can still read it while the program ends.
VQBaseAppInfoRecord& shared() {
    static auto* const record = new VQBaseAppInfoRecord{
        .appName = LORIMEL_NAME,
        .appKey = "VelquorApp",
        .appVersion = LORIMEL_VERSION,
        .homeURL = "https://velquor.example/",
        .supportURL = {},
        .appStoreURL = {},
        .storeId = {},
        .companyKey = "Velquor",
        .companyDomain = "velquor.example",
    };
    return *record;
}

// Returns a copy made under the lock; a reference could be read while a setter changes the string.
template <typename Value>
Value get(Value VQBaseAppInfoRecord::*field) {
    const std::lock_guard lock(mutex);
    return shared().*field;
}

} // namespace

// Comes from the build and not from the record, so VQBaseAppInfoSet() does not change it.
QString VQBundleGetName() {
    return QStringLiteral(LORIMEL_NAME);
}

QString VQBundleGetShortVersion() {
    return QStringLiteral(LORIMEL_VERSION);
}

void VQBaseAppInfoSet(const VQBaseAppInfoRecord& record) {
    using Record = VQBaseAppInfoRecord;
    const std::lock_guard lock(mutex);
    // Goes through the text fields by member pointer. A new text field must be added to this list,
    // or setting it has no effect.
    for (const auto field :
         {&Record::appName, &Record::appKey, &Record::appVersion, &Record::homeURL, &Record::supportURL,
          &Record::appStoreURL, &Record::storeId, &Record::companyKey, &Record::companyDomain})
        if (!(record.*field).empty()) shared().*field = record.*field;
    if (record.buildNumber != 0) shared().buildNumber = record.buildNumber;
}

std::string VQBaseAppInfoGetAppName() {
    return get(&VQBaseAppInfoRecord::appName);
}

std::string VQBaseAppInfoGetAppKeyLwr() {
    return QString::fromStdString(get(&VQBaseAppInfoRecord::appKey)).toLower().toStdString();
}

std::string VQBaseAppInfoGetAppVersion() {
    return get(&VQBaseAppInfoRecord::appVersion);
}

std::string VQBaseAppInfoGetHomeURL() {
    return get(&VQBaseAppInfoRecord::homeURL);
}

std::string VQBaseAppInfoGetSupportURL() {
    return get(&VQBaseAppInfoRecord::supportURL);
}

std::string VQBaseAppInfoGetAppStoreURL() {
    return get(&VQBaseAppInfoRecord::appStoreURL);
}

std::string VQBaseAppInfoGetStoreId() {
    return get(&VQBaseAppInfoRecord::storeId);
}

std::string VQBaseAppInfoGetCompanyKey() {
    return get(&VQBaseAppInfoRecord::companyKey);
}

std::string VQBaseAppInfoGetCompanyDomain() {
    return get(&VQBaseAppInfoRecord::companyDomain);
}

// Locks once for all three fields, so that they come from the same state of the record. It cannot
// use get() while it holds the lock, since this mutex is not recursive.
std::string VQBaseAppInfoGetUserAgent() {
    const std::lock_guard lock(mutex);
    return shared().appName + '/' + shared().appVersion + " +" + shared().homeURL;
}

int VQAppBuildNumber() {
    return get(&VQBaseAppInfoRecord::buildNumber);
}

std::string VQSystemVersion::GetString() {
    return std::to_string(Major) + '.' + std::to_string(Minor) + '.' + std::to_string(Patch);
}

} // namespace lorimel
