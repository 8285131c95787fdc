#include "services/AcoustID.h"

#include <QtEndian>

#include "appinfo/ServiceSettings.h"
#include "audio/Fingerprint.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "platform/Clock.h"
#include "platform/Library.h"
#include "services/AcoustIDReply.h"
#include "services/ServiceReply.h"
#include "text/Codecs.h"
#include "text/CompressedBlock.h"
#include "text/Md5.h"

namespace lorimel {

namespace {

constexpr std::uint32_t threeDays = 259'200;

VQNetworkDiskCache& answers() {
    static auto* const store = new VQNetworkDiskCache("acoustidanswers", threeDays);
    return *store;
}
const LibraryCache cache([] { answers().removeFolder(); });

// Another file in place of an old one has another size, as a rule.
std::string fileKey(const std::string& path) {
    const quint64_le size(VQFileSizeOfPath(path));
    VQMD5 digest;
    digest.update(path);
    digest.update({reinterpret_cast<const char*>(&size), sizeof size});
    return digest.finalHex();
}

// That nothing is known of a file holds for an hour.
std::optional<VQTagLibNetworkAlbumList> keptAnswer(const std::string& key, bool isOldOneEnough) {
    constexpr std::int64_t hour = 3'600;
    std::string document;
    std::int64_t time = 0;
    const VQNetworkDiskCache::Entry found = answers().read(key, document, &time);
    if (found == VQNetworkDiskCache::None || (found == VQNetworkDiskCache::Stale && !isOldOneEnough))
        return {};
    auto list = VQTagLibNetworkAlbumList::deserialize(document);
    if (list && list->albums.empty() && Clock::now().toSecsSinceEpoch() - time >= hour) return {};
    return list;
}

// From the maker's server, else from the settings.
AcoustIDClient chooseClient(VQProcessInterface& process) {
    std::string packet = VQBaseAppInfoNetworkAcoustIDKey(process);
    int intervalMs = VQBaseAppInfoNetworkAcoustIDInterval(process);
    if (packet.empty()) {
        packet = VQBaseAppInfoNetworkAcoustIDKey2(process);
        intervalMs = VQBaseAppInfoNetworkAcoustIDInterval2(process);
    }
    const AcoustIDClient client = VQTagLibNetworkAcoustIDDecodeKey(packet);
    if (client.key.empty()) return {VQNetworkKeyPool(acoustID).key(), {}};
    VQNetworkPacing::ofHost(addressOf(acoustID), std::uint32_t(intervalMs), acoustID.shownName);
    return client;
}

// Doing it twice gives the same bytes again.
std::string unscrambled(std::string bytes) {
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = char(std::uint8_t(bytes[i]) ^ std::uint8_t(31 * i + 7 * bytes.size()));
    return bytes;
}

} // namespace

NetworkRequestResult VQTagLibNetworkAcoustIDResolveFile(VQProcessInterface& process, const std::string& path,
                                                        VQTagLibNetworkAlbumList& list, int flags) {
    list = {};
    if (flags == 0) flags = NetworkRequest_Cache | NetworkRequest_Network;
    if (addressOf(acoustID).empty() || !VQFileSystem::PathExists(path)) return NetworkRequest_Failed;
    const std::string key = fileKey(path);
    if (flags & NetworkRequest_Cache)
        if (auto kept = keptAnswer(key, flags == NetworkRequest_Cache)) {
            list = std::move(*kept);
            return NetworkRequest_FromCache;
        }
    // It takes long to listen to a song.
    if (!(flags & NetworkRequest_Network) || queueOf(acoustID).isLeftAlone()) return NetworkRequest_Failed;
    const AcoustIDClient client = chooseClient(process);
    if (client.key.empty()) return NetworkRequest_Failed;

    // Others may ask meanwhile: only the request stands in the queue.
    process.setMessage("Resolving artist for file '" + VQPath::GetFullFileNameFromPath(path) + "'",
                       Message_Main);
    VQChromaprint fingerprint;
    std::int32_t seconds = 0;
    if (!VQFingerprintCompute(process, path, fingerprint, seconds)) {
        if (flags == NetworkRequest_Network) process.setMessage("Could not create fingerprint", Message_Main);
        return NetworkRequest_Failed;
    }
    VQTagLibNetworkRequest request{.url = addressOf(acoustID) + "/v2/lookup",
                                   .method = VQTagLibNetworkRequest::Post,
                                   .timeoutMs = 60'000,
                                   .holdsKey = true,
                                   .userAgent = client.userAgent};
    request.postBody =
        "client=" + VQCurlEscapeString(client.key) +
        "&meta=recordings+releasegroups+releases+compress&duration=" + std::to_string(seconds) +
        "&fingerprint=" + fingerprint.fingerprint();
    auto found = VQTagLibNetworkAcoustIDParse(askService(process, acoustID, request).value_or(""), seconds);
    if (!found) return NetworkRequest_Failed;
    list = std::move(*found);
    answers().write(key, list.serialize());
    return NetworkRequest_FromNetwork;
}

AcoustIDClient VQTagLibNetworkAcoustIDDecodeKey(std::string_view packet) {
    QDataStream stream(QByteArray::fromStdString(unscrambled(VQBase64Decode(packet))));
    const QList<QByteArray> texts = readCompressed(stream).value_or(QByteArray()).split('\0');
    const AcoustIDClient client = {texts.value(0).toStdString(), texts.value(1).toStdString()};
    return client.key.empty() || client.userAgent.empty() ? AcoustIDClient() : client;
}

} // namespace lorimel
