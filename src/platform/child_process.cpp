#include "platform/child_process.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QProcess>
#include <QTemporaryDir>
#include <algorithm>
#include <utility>

#include "platform/files/files.h"

namespace platform {

namespace {

constexpr rlim_t kMostInOneFile = rlim_t{1} << 28;

void limit(__rlimit_resource resource, rlim_t most) {
    const rlimit both{most, most};
    ::setrlimit(resource, &both);
}

QProcessEnvironment environment_in(const QString& folder) {
    QProcessEnvironment environment;
    environment.insert("PATH", qEnvironmentVariable("PATH"));
    environment.insert("LC_ALL", "C.UTF-8");
    environment.insert("HOME", folder);
    environment.insert("TMPDIR", folder);
    return environment;
}

// The program in its empty folder, started and with no input yet.
class Child {
public:
    explicit Child(const ChildTask& task)
        : folder_(QString::fromStdString(temporary_folder() / "child-XXXXXX")) {
        if (!folder_.isValid() || task.command.empty()) return;
        QStringList arguments;
        for (const std::string& argument : task.command) arguments << QString::fromStdString(argument);
        process.setProgram(arguments.takeFirst());
        process.setArguments(arguments);
        process.setWorkingDirectory(folder_.path());
        process.setProcessEnvironment(environment_in(folder_.path()));
        process.setStandardErrorFile(QProcess::nullDevice());
        process.setChildProcessModifier([memory = task.most_memory, time = task.most_time] {
            ::setsid();  // a group of its own
            ::prctl(PR_SET_PDEATHSIG, SIGKILL);
            limit(RLIMIT_AS, memory);
            limit(RLIMIT_CPU, rlim_t(time.count()) + 1);
            limit(RLIMIT_FSIZE, kMostInOneFile);
            limit(RLIMIT_CORE, 0);
        });
        process.start();
        has_started_ = process.waitForStarted();
        group_ = pid_t(process.processId());
    }
    ~Child() { end(); }
    Child(const Child&) = delete;
    Child& operator=(const Child&) = delete;

    bool has_started() const { return has_started_; }
    bool is_running() const { return process.state() != QProcess::NotRunning; }
    // With all that it has started.
    void end() {
        // When it is gone already there is no number, and 0 would be our own group.
        if (const pid_t group = std::exchange(group_, 0); group > 0) ::kill(-group, SIGKILL);
        if (is_running()) process.waitForFinished();
    }

    QProcess process;

private:
    const QTemporaryDir folder_;
    bool has_started_ = false;
    pid_t group_ = 0;
};

}  // namespace

std::optional<std::vector<std::byte>> run_child(const ChildTask& task) {
    Child child(task);
    if (!child.has_started()) return {};
    QProcess& process = child.process;
    process.write(reinterpret_cast<const char*>(task.input.data()), qint64(task.input.size()));
    process.closeWriteChannel();

    const QDeadlineTimer deadline(task.most_time);
    const auto output_fits = [&] { return uint64_t(process.bytesAvailable()) <= task.most_output; };
    while (child.is_running() && !deadline.hasExpired() && output_fits())
        process.waitForReadyRead(int(deadline.remainingTime()));
    const bool ended = !child.is_running();
    child.end();
    if (!ended || !output_fits() || process.exitStatus() != QProcess::NormalExit || process.exitCode())
        return {};
    const QByteArray output = process.readAllStandardOutput();
    const auto* bytes = reinterpret_cast<const std::byte*>(output.constData());
    return std::vector(bytes, bytes + output.size());
}

struct ChildOutput::Inside {
    Child child;
    std::stop_token stop;
};

ChildOutput::ChildOutput(const ChildTask& task, std::stop_token stop)
    : inside_(new Inside{Child(task), std::move(stop)}) {
    inside_->child.process.closeWriteChannel();
}
ChildOutput::~ChildOutput() = default;

bool ChildOutput::read(std::span<std::byte> buffer) {
    constexpr int kRound = 20;  // ms
    auto& [child, stop] = *inside_;
    for (size_t filled = 0; filled < buffer.size();) {
        if (stop.stop_requested()) return false;
        const qint64 came = child.process.read(reinterpret_cast<char*>(buffer.data()) + filled,
                                               qint64(buffer.size() - filled));
        filled += size_t(std::max<qint64>(came, 0));
        if (came <= 0 && !child.process.waitForReadyRead(kRound) && !child.is_running() &&
            !child.process.bytesAvailable())
            return false;
    }
    return true;
}

}  // namespace platform
