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

// The answer for one file. That nothing is known of it holds for an hour.
class KeptAnswer : public VQTagLibNetworkCacheInterface {
  public:
    KeptAnswer(VQTagLibNetworkAlbumList& list, std::string key) : m_list(list), m_key(std::move(key)) {}

    bool load(int flags) override {
        constexpr std::int64_t hour = 3'600;
        m_list = {};
        std::string document;
        std::int64_t time = 0;
        const VQNetworkDiskCache::Entry found = answers().read(m_key, document, &time);
        if (found == VQNetworkDiskCache::None) return false;
        if (found == VQNetworkDiskCache::Stale && flags != NetworkRequest_Cache) return false;
        std::optional<VQTagLibNetworkAlbumList> list = VQTagLibNetworkAlbumList::deserialize(document);
        if (!list || (list->albums.empty() && Clock::now().toSecsSinceEpoch() - time >= hour)) return false;
        m_list = std::move(*list);
        return true;
    }
    bool save() override { return answers().write(m_key, m_list.serialize()); }

  private:
    VQTagLibNetworkAlbumList& m_list;
    std::string m_key;
};

class LookupRequest : public VQTagLibNetworkRequestInterface {
  public:
    LookupRequest(VQTagLibNetworkAlbumList& list, const AcoustIDClient& client,
                  const std::string& fingerprint, int fileSeconds)
        : m_list(list), m_fileSeconds(fileSeconds) {
        static auto* const queue = new VQNetworkPacing;
        setPacing(queue);
        m_request.url = addressOf(acoustID) + "/v2/lookup";
        m_request.method = VQTagLibNetworkRequest::Post;
        m_request.timeoutMs = 60'000;
        m_request.userAgent = client.userAgent;
        m_request.holdsKey = true;
        m_request.postBody =
            "client=" + VQCurlEscapeString(client.key) +
            "&meta=recordings+releasegroups+releases+compress&duration=" + std::to_string(fileSeconds) +
            "&fingerprint=" + fingerprint;
    }

    bool perform(VQProcessInterface& process, int, bool&) override {
        auto found = VQTagLibNetworkAcoustIDParse(askService(process, acoustID, m_request).value_or(""),
                                                  m_fileSeconds);
        if (found) m_list = std::move(*found);
        return found.has_value();
    }

  private:
    VQTagLibNetworkAlbumList& m_list;
    int m_fileSeconds;
    VQTagLibNetworkRequest m_request;
};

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
    KeptAnswer kept(list, fileKey(path));
    if ((flags & NetworkRequest_Cache) && kept.load(flags)) return NetworkRequest_FromCache;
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
    LookupRequest lookup(list, client, fingerprint.fingerprint(), seconds);
    return VQTagLibNetworkRequestRun(process, kept, lookup, flags);
}

AcoustIDClient VQTagLibNetworkAcoustIDDecodeKey(std::string_view packet) {
    QDataStream stream(QByteArray::fromStdString(unscrambled(VQBase64Decode(packet))));
    const QList<QByteArray> texts = readCompressed(stream).value_or(QByteArray()).split('\0');
    const AcoustIDClient client = {texts.value(0).toStdString(), texts.value(1).toStdString()};
    return client.key.empty() || client.userAgent.empty() ? AcoustIDClient() : client;
}

} // namespace lorimel
