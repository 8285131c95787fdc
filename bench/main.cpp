/*
 * Runs the benchmarks that Ratio objects have registered before main and prints them as rows of
 * own time, reference time, ratio and limit. A Ratio registers two functions under one name with
 * different endings and keeps a Row; Collector gathers the times by those names, and main joins
 * the two. The exit code is 1 when a run has failed or a ratio is over its limit.
 */
#include <QApplication>
#include <QTemporaryDir>
#include <clocale>
#include <cstdio>
#include <map>
#include <span>
#include <vector>

#include "Ratio.h"

using namespace lorimel;

namespace {

struct Row {
    std::string name, reference;
    double limit;
    Ratio::Measure measure;
};

// Ratio objects are constants of several files, whose order of initialisation is not fixed. A
// static inside the function exists as soon as the first of them asks for it.
std::vector<Row>& rows() {
    static std::vector<Row> all;
    return all;
}

// Why a run has failed; nothing when it has not. The library has given these members other names.
std::string failureOf(const auto& run) {
    if constexpr (requires { run.error_occurred; })
        return run.error_occurred ? run.error_message : std::string();
    else
        return run.skipped ? run.skip_message : std::string();
}

constexpr char ours[] = "/lorimel", theirs[] = "/reference";

// Keeps the times and prints nothing: the table follows when all are there.
class Collector : public benchmark::BenchmarkReporter {
  public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            // function_name lacks the endings that the library appends, such as /real_time, so it
            // equals the registered name.
            const std::string &name = run.run_name.function_name, failure = failureOf(run);
            hasFailed |= !failure.empty();
            if (!failure.empty())
                std::printf("%s: %s\n", name.c_str(), failure.c_str());
            else
                seconds[name] = run.real_accumulated_time / double(run.iterations);
        }
    }
    std::map<std::string, double> seconds;
    bool hasFailed = false;
};

std::string readable(double value, Ratio::Measure measure) {
    static constexpr std::pair<double, const char*> times[] = {
        {1, "s"}, {1e-3, "ms"}, {1e-6, "us"}, {1e-9, "ns"}};
    static constexpr std::pair<double, const char*> bytes[] = {{1024. * 1024, "MB"}, {1024, "KB"}, {1, "B"}};
    const std::span<const std::pair<double, const char*>> units =
        measure == Ratio::ToldBytes ? std::span<const std::pair<double, const char*>>(bytes) : times;
    for (const auto& [size, unit] : units) {
        // Takes the largest unit that fits, and the last one for anything smaller: 0.0025 s is
        // below 1 but not below 1e-3, so it becomes "2.5 ms".
        if (value < size && size != units.back().first) continue;
        char text[32];
        std::snprintf(text, sizeof text, "%.3g %s", value / size, unit);
        return text;
    }
    return {};
}

} // namespace

Ratio::Ratio(const std::string& name, double limit, Function function, const std::string& reference,
             Function compared, Measure measure) {
    rows().push_back({name, reference, limit, measure});
    // Real time counts work done on other threads too. The other measures run a single iteration
    // and take what the function passes to SetIterationTime, be it seconds or bytes.
    for (auto* registered : {benchmark::RegisterBenchmark((name + ours).c_str(), function),
                             benchmark::RegisterBenchmark((name + theirs).c_str(), compared)})
        measure == Time ? registered->UseRealTime() : registered->UseManualTime()->Iterations(1);
}

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    const QTemporaryDir home; // caches and settings of the user stay as they are
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        qputenv(name, home.path().toUtf8());
    benchmark::Initialize(&argc, argv);
    const QApplication application(argc, argv);
    // QApplication sets the locale of the environment, so this must follow it for numbers to be
    // printed with a decimal point.
    std::setlocale(LC_NUMERIC, "C");

    Collector collector;
    benchmark::RunSpecifiedBenchmarks(&collector);

    bool isMissed = collector.hasFailed;
    std::printf("%-44s %10s   %-36s %10s %7s %7s\n", "", "Lorimel", "compared with", "", "ratio", "limit");
    for (const Row& row : rows()) {
        const auto own = collector.seconds.find(row.name + ours),
                   other = collector.seconds.find(row.name + theirs);
        // A filter on the command line or a failed run leaves a row without one of its times.
        if (own == collector.seconds.end() || other == collector.seconds.end()) continue;
        const double ratio = own->second / other->second;
        std::printf("%-44s %10s   %-36s %10s %7.2f ", row.name.c_str(),
                    readable(own->second, row.measure).c_str(), row.reference.c_str(),
                    readable(other->second, row.measure).c_str(), ratio);
        // A limit of 0 shows the ratio without judging it. 3 s against 2 s gives 1.5, which still
        // meets a limit of 1.5.
        const bool isOver = row.limit > 0 && ratio > row.limit;
        if (row.limit > 0) std::printf("%7.2f%s", row.limit, isOver ? "  MISSED" : "");
        std::printf("\n");
        isMissed |= isOver;
    }
    return isMissed ? 1 : 0;
}
