#pragma once

#include <QString>
#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

enum class VQWaitResult { Done = 0, Stopped = 1, TimedOut = 2 };
constexpr std::uint32_t waitForever = 0xFFFF'FFFF;

enum MessageKind : int {
    Message_Main = 0,    // what the job does
    Message_Detail = 1,  // the item it is at
    Message_Waiting = 2, // shown in place of the detail
};

// A status is a letter and a colon.
constexpr std::string_view statusProgress = "P:";   // with a number, for which no time is estimated: "P:0.25"
constexpr std::string_view statusWaiting = "W:";    // for something that others use
constexpr std::string_view statusStepBegins = "U:"; // a nested step: keep the main text ...
constexpr std::string_view statusStepEnds = "O:";   // ... and show it again

// What a job asks its user: yes or no, or for access to a folder.
struct JobQuestion {
    QString title = {}, text = {};
    std::string folder = {}; // given: may the job read it?
    bool toWrite = false;    // ... and change what is in it?
};

// All that a long job knows of the world: whether it must stop, whom it tells how far it is, and whom it
// asks. Used on the threads of the job, on several at once.
class VQProcessInterface {
  public:
    virtual ~VQProcessInterface() = default;

    virtual bool isStopRequested() = 0;
    virtual VQWaitResult wait(std::uint32_t ms) = 0;

    virtual void setError(std::string_view) {}
    virtual void setStatus(std::string_view) {}
    virtual void setMessage(std::string_view, int /*kind*/) {}
    virtual void setProgress(double /*fraction*/) {}
    virtual void beginIndeterminate() {}
    virtual void endIndeterminate() {}

    // Waits for the answer. False also when there is nobody to ask.
    virtual bool ask(const JobQuestion&) { return false; }

    // Cut after 8,191 bytes.
    void messageFormat(int kind, const char* format, ...) __attribute__((format(printf, 3, 4)));
    void statusFormat(const char* format, ...) __attribute__((format(printf, 2, 3)));
};

// Nobody listens and nobody stops the job. Also the base of all that have a stop test of their own: the
// waits ask it ten times a second.
class VQProcessInterfaceStd : public VQProcessInterface {
  public:
    bool isStopRequested() override { return false; }
    VQWaitResult wait(std::uint32_t ms) override;
};

// Passes everything on but the status and indeterminate phases.
class VQProcessInterfaceForward : public VQProcessInterface {
  public:
    explicit VQProcessInterfaceForward(VQProcessInterface& target) : m_target(target) {}

    bool isStopRequested() override { return m_target.isStopRequested(); }
    VQWaitResult wait(std::uint32_t ms) override { return m_target.wait(ms); }
    void setError(std::string_view text) override { m_target.setError(text); }
    void setMessage(std::string_view text, int kind) override { m_target.setMessage(text, kind); }
    void setProgress(double fraction) override { m_target.setProgress(fraction); }
    bool ask(const JobQuestion& question) override { return m_target.ask(question); }

  protected:
    VQProcessInterface& m_target;
};

// For a step of a job: its whole progress is the part of the job's that begins at `offset`.
class VQProcessInterfaceRange : public VQProcessInterfaceForward {
  public:
    VQProcessInterfaceRange(VQProcessInterface& target, double offset, double scale)
        : VQProcessInterfaceForward(target), m_offset(offset), m_scale(scale) {}

    // A step within this one. It tells the job itself, so that steps can lie in each other without end.
    VQProcessInterfaceRange step(double offset, double scale) const {
        return {m_target, m_offset + offset * m_scale, scale * m_scale};
    }

    void setStatus(std::string_view text) override { m_target.setStatus(text); }
    void setProgress(double fraction) override { m_target.setProgress(m_offset + fraction * m_scale); }
    void beginIndeterminate() override { m_target.beginIndeterminate(); }
    void endIndeterminate() override { m_target.endIndeterminate(); }

  private:
    double m_offset, m_scale;
};

} // namespace lorimel
