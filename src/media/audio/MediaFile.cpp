/*
 * Feeds FFmpeg the bytes of a file through callbacks instead of letting it open the path.
 * `openMediaFile` gives the handle, and `openMedia` wraps a duplicate of it in an `Input`, from
 * which `readBytes` and `seekByte` serve FFmpeg. While a format is opened or its streams are
 * searched, a budget of bytes makes the file seem shorter; `readOn` lifts it afterwards. A stop
 * request reaches the reads through a pointer of the current thread, which `FFmpegInterruption`
 * sets for its own lifetime.
 */
#include "audio/MediaFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <string>
#include <utility>

#include "files/FileHandle.h"
#include "files/FilePlace.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "jobs/ProcessInterface.h"

namespace lorimel {

namespace {

// Not among them are formats that open other files or devices, pictures and subtitles.
constexpr const char* formatsOfSound =
    "3dostr,4xm,aa,aac,aax,ac3,ace,acm,act,adp,ads,adx,aea,afc,aiff,aix,alaw,alp,amr,amrnb,amrwb,"
    "anm,apc,ape,apm,aptx,aptx_hd,argo_asf,argo_brp,argo_cvg,asf,asf_o,ast,au,av1,avi,avr,avs,avs2,"
    "avs3,bethsoftvid,bfi,bfstm,bink,binka,bmv,boa,brender_pix,brstm,c93,caf,cavsvideo,cdg,cine,"
    "codec2,daud,dcstr,derf,dfa,dfpwm,dhav,dirac,dnxhd,dsf,dsicin,dss,dts,dtshd,dv,dxa,ea,ea_cdata,"
    "eac3,epaf,f32be,f32le,f64be,f64le,film_cpk,flac,flic,flv,fsb,fwse,g722,g723_1,g726,g726le,g729,"
    "gdv,genh,gsm,gxf,h261,h263,h264,hca,hcom,hevc,hnm,idcin,iff,ifv,ilbc,ingenient,ipmovie,ircam,"
    "iss,iv8,ivf,ivr,jv,kux,kvag,libgme,libopenmpt,live_flv,lmlm4,loas,luodat,lvf,lxf,m4v,"
    "matroska,webm,mca,mcc,mgsts,mlp,mlv,mm,mmf,mods,moflex,mov,mp4,m4a,3gp,3g2,mj2,mp3,mpc,mpc8,"
    "mpeg,mpegts,mpegtsraw,mpegvideo,msf,msnwctcp,msp,mtaf,mtv,mulaw,musx,mv,mvi,mxf,mxg,nistsphere,"
    "nsp,nsv,nut,nuv,obu,ogg,oma,paf,pmp,pp_bnk,psxstr,pva,pvf,qcp,r3d,redspark,rl2,rm,roq,rpl,rsd,"
    "rso,s16be,s16le,s24be,s24le,s32be,s32le,s337m,s8,sbc,scd,sdr2,sds,sdx,shn,siff,simbiosis_imx,"
    "sln,smjpeg,smk,smush,sol,sox,spdif,svag,swf,tak,thp,tiertexseq,tmv,truehd,tta,txd,ty,u16be,"
    "u16le,u24be,u24le,u32be,u32le,u8,vag,vc1,vc1test,vidc,vividas,vivo,vmd,voc,vpk,vqf,w64,wav,"
    "wc3movie,wsaud,wsd,wsvqa,wtv,wv,wve,xa,xmv,xvag,xwma,yop";

// The `opaque` pointer of an AVIOContext owns it; `freeMediaInput` deletes it.
struct Input {
    VQFileHandle file;
    int64_t size;      // FFmpeg asks for it at every few bytes
    int64_t bytesLeft; // that may be read before the file seems to end
};

int64_t& bytesLeft(const AVIOContext& input) {
    return static_cast<Input*>(input.opaque)->bytesLeft;
}

// FFmpeg remembers a spent budget as the end of the file. Both have to be reset, or later reads
// would stop there.
void readOn(AVIOContext& input) {
    bytesLeft(input) = INT64_MAX;
    input.eof_reached = 0; // the next read tells
}

// One for each thread, so a job only interrupts what its own thread reads. Null means that nothing
// can interrupt.
thread_local VQProcessInterface* currentJob = nullptr;
constinit MediaCheck mediaCheck = nullptr;

int isInterrupted(void*) {
    return currentJob && currentJob->isStopRequested();
}

// With a spent budget this asks for zero bytes and gets zero, so it looks just like the real end.
// Zero must be turned into AVERROR_EOF, as FFmpeg does not take it for the end.
int readBytes(void* opaque, uint8_t* buffer, int size) {
    if (isInterrupted(nullptr)) return AVERROR_EXIT;
    auto& input = *static_cast<Input*>(opaque);
    const ssize_t count =
        read(input.file.descriptor(), buffer, size_t(std::min<int64_t>(size, input.bytesLeft)));
    if (count < 0) return AVERROR(errno);
    input.bytesLeft -= count;
    return count == 0 ? AVERROR_EOF : int(count);
}

// AVSEEK_SIZE is a question and moves nothing. Seeking gives no budget back: bytes that are read
// twice count twice.
int64_t seekByte(void* opaque, int64_t offset, int whence) {
    const auto& input = *static_cast<Input*>(opaque);
    if (whence & AVSEEK_SIZE) return input.size;
    const off_t position = lseek(input.file.descriptor(), offset, whence & ~AVSEEK_FORCE);
    return position < 0 ? AVERROR(errno) : position;
}

AVIOContext* createInput(VQFileHandle file, int64_t bytesLeft) {
    constexpr int bufferSize = 32 << 10;
    auto* const buffer = static_cast<uint8_t*>(VQAVMalloc(bufferSize));
    if (!buffer) return nullptr;
    // The size has to be taken before the handle is moved away. `opened` keeps the input until the
    // AVIOContext exists and owns it.
    const auto size = int64_t(file.Size());
    std::unique_ptr<Input> opened(new Input{std::move(file), size, bytesLeft});
    AVIOContext* input =
        VQAVIOAllocContext(buffer, bufferSize, 0, opened.get(), readBytes, nullptr, seekByte);
    if (input)
        opened.release();
    else
        VQAVFree(buffer);
    return input;
}

} // namespace

void freeMediaInput(AVIOContext* input) {
    if (!input) return;
    // The input and the buffer are only reachable through the context, so they go first. The
    // buffer is taken from there because FFmpeg may have replaced the one it was given.
    delete static_cast<Input*>(input->opaque);
    VQAVFree(input->buffer);
    VQAVIOContextFree(&input);
}

void setMediaCheck(MediaCheck isHarmless) {
    mediaCheck = isHarmless;
}

VQFileHandle openMediaFile(std::string_view path) {
    // With O_NONBLOCK the opening of a pipe returns at once instead of waiting for a writer, so
    // that `fstat` gets the chance to turn it down.
    VQFileHandle file(open(SystemPath(path), O_RDONLY | O_CLOEXEC | O_NONBLOCK | O_NOCTTY));
    struct stat status;
    if (file.isopen() && (fstat(file.descriptor(), &status) != 0 || !S_ISREG(status.st_mode))) file.Close();
    if (file.isopen() && mediaCheck && !mediaCheck(FilePlace::linkTo(file), path)) file.Close();
    return file;
}

VQAVFormatContextHolder openMedia(const VQFileHandle& file, std::string_view path, int& error,
                                  int64_t& mostBytes, const AVInputFormat* format) {
    // ENOMEM stands for the failures before FFmpeg opens anything: no context or no input.
    error = file.isopen() ? AVERROR(ENOMEM) : AVERROR(ENOENT);
    AVFormatContext* context = file.isopen() ? VQAVFormatAllocContext() : nullptr;
    if (!context) return {};
    lseek(file.descriptor(), 0, SEEK_SET); // its copies have the place in common
    AVIOContext* const input = context->pb =
        createInput(VQFileHandle(fcntl(file.descriptor(), F_DUPFD_CLOEXEC, 0)), mostBytes);
    context->interrupt_callback = {isInterrupted, nullptr};
    context->format_whitelist = VQAVStrdup(formatsOfSound);
    context->protocol_whitelist = VQAVStrdup("none");
    // WAV files may hold something else than they say. A few packets tell it; FFmpeg looks through megabytes.
    constexpr int enoughPackets = 4;
    if (VQFileExt::GetLowerExtension(path) == ".wav") context->max_probe_packets = enoughPackets;
    // FFmpeg would open the path itself if it went on with a null `pb`.
    if (!input) {
        VQAVFormatFreeContext(context);
        return {};
    }
    // When this fails, FFmpeg frees the context but not a `pb` that it was given, hence the
    // separate `input`.
    error = VQAVFormatOpenInput(&context, std::string(path).c_str(), format, nullptr);
    // Handed back on failure too, so that repeated attempts share one budget.
    mostBytes = bytesLeft(*input);
    if (error < 0) {
        freeMediaInput(input); // the context is gone by now
        return {};
    }
    readOn(*input);
    return VQAVFormatContextHolder(context);
}

int findStreamInfoNearby(AVFormatContext* context) {
    constexpr int64_t farEnough = 32 << 20;
    // A fresh budget, whatever `openMedia` has used: `readOn` had lifted that one.
    bytesLeft(*context->pb) = farEnough;
    const int result = VQAVFormatFindStreamInfo(context, nullptr);
    readOn(*context->pb);
    return result;
}

// The former job is put back at the end, so these can be nested as long as the inner one ends
// first, on the same thread.
FFmpegInterruption::FFmpegInterruption(VQProcessInterface& job) : m_outer(std::exchange(currentJob, &job)) {}

FFmpegInterruption::~FFmpegInterruption() {
    currentJob = m_outer;
}

} // namespace lorimel
