#include "platform/child_process.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <QDeadlineTimer>
#include <QProcess>
#include <QTemporaryDir>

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

}  // namespace

std::optional<std::vector<std::byte>> run_child(const ChildTask& task) {
    const QTemporaryDir folder(QString::fromStdString(temporary_folder() / "child-XXXXXX"));
    if (!folder.isValid() || task.command.empty()) return {};

    QStringList arguments;
    for (const std::string& argument : task.command) arguments << QString::fromStdString(argument);
    QProcess child;
    child.setProgram(arguments.takeFirst());
    child.setArguments(arguments);
    child.setWorkingDirectory(folder.path());
    child.setProcessEnvironment(environment_in(folder.path()));
    child.setStandardErrorFile(QProcess::nullDevice());
    child.setChildProcessModifier([&task] {
        ::setsid();  // a group of its own
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        limit(RLIMIT_AS, task.most_memory);
        limit(RLIMIT_CPU, rlim_t(task.most_time.count()) + 1);
        limit(RLIMIT_FSIZE, kMostInOneFile);
        limit(RLIMIT_CORE, 0);
    });
    child.start();
    if (!child.waitForStarted()) return {};
    const auto group = pid_t(child.processId());
    child.write(reinterpret_cast<const char*>(task.input.data()), qint64(task.input.size()));
    child.closeWriteChannel();

    const QDeadlineTimer deadline(task.most_time);
    const auto output_fits = [&] { return uint64_t(child.bytesAvailable()) <= task.most_output; };
    while (child.state() != QProcess::NotRunning && !deadline.hasExpired() && output_fits())
        child.waitForReadyRead(int(deadline.remainingTime()));
    const bool ended = child.state() == QProcess::NotRunning;
    if (group > 0) ::kill(-group, SIGKILL);  // 0 would be our own group
    if (!ended) child.waitForFinished();
    if (!ended || !output_fits() || child.exitStatus() != QProcess::NormalExit || child.exitCode()) return {};
    const QByteArray output = child.readAllStandardOutput();
    const auto* bytes = reinterpret_cast<const std::byte*>(output.constData());
    return std::vector(bytes, bytes + output.size());
}

}  // namespace platform
