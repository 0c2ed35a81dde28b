// The running program holds the lock of a folder that only its user can enter, and listens at a socket in
// there. A request is its paths, each ended by a NUL, and one more NUL; the answer is one byte.
#include "platform/one_instance.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QLocalServer>
#include <QLocalSocket>
#include <QThread>
#include <algorithm>
#include <optional>

#include "platform/files/process_lock.h"

namespace platform {

namespace {

constexpr int kTries = 40, kPauseMilliseconds = 50;  // while the other one is just coming or going
constexpr int kAnswerMilliseconds = 10'000;
constexpr qint64 kLongestRequest = 1 << 22;

class PrivateFolder {
public:
    explicit PrivateFolder(const FilePath& path) {
        ::mkdir(path.c_str(), S_IRWXU);
        descriptor_ = ::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        struct stat found;
        is_ours_ = ::fstat(descriptor_, &found) == 0 && found.st_uid == ::geteuid() &&
                   ::fchmod(descriptor_, S_IRWXU) == 0;
    }
    ~PrivateFolder() { ::close(descriptor_); }
    PrivateFolder(const PrivateFolder&) = delete;
    PrivateFolder& operator=(const PrivateFolder&) = delete;

    bool is_ours() const { return is_ours_; }
    // By way of the descriptor: the name of a socket can't be long.
    QString socket() const { return QString("/proc/self/fd/%1/socket").arg(descriptor_); }

private:
    int descriptor_;
    bool is_ours_;
};

bool hand_over(const QString& name, const std::vector<FilePath>& files) {
    QLocalSocket socket;
    socket.connectToServer(name);
    if (!socket.waitForConnected(kAnswerMilliseconds)) return false;
    std::string request;
    for (const FilePath& file : files) request += file.native() + '\0';
    request += '\0';
    socket.write(request.data(), qint64(request.size()));
    // One that is too busy to answer finds the request later; one that hangs up was ending.
    return socket.waitForReadyRead(kAnswerMilliseconds) || socket.state() == QLocalSocket::ConnectedState;
}

// Nothing while its end is missing.
std::optional<std::vector<FilePath>> files_of(std::string_view request) {
    std::vector<FilePath> files;
    for (size_t end; (end = request.find('\0')) != request.npos; request.remove_prefix(end + 1)) {
        if (end == 0) return files;
        files.emplace_back(request.substr(0, end));
    }
    return std::nullopt;
}

void serve(QLocalSocket& socket, const OneInstance::Receiver& receive) {
    socket.setReadBufferSize(kLongestRequest);
    QObject::connect(&socket, &QLocalSocket::disconnected, &socket, &QObject::deleteLater);
    QObject::connect(&socket, &QLocalSocket::readyRead, [&socket, &receive] {
        const auto files = files_of(socket.peek(socket.bytesAvailable()).toStdString());
        if (!files) return;
        socket.readAll();
        socket.putChar(1);
        socket.disconnectFromServer();
        receive(*files);
    });
}

// Each display has its own, so that a person sees on each what they open there.
FilePath meeting_place() {
    std::string display =
        qEnvironmentVariable("DISPLAY", qEnvironmentVariable("WAYLAND_DISPLAY")).toStdString();
    // Some of a desktop's programs call it ":0", and others ":0.0", after its screen.
    display = display.substr(0, display.find('.', display.rfind(':')));
    std::ranges::replace(display, '/', '-');
    return data_folder() / ("running" + display);
}

}  // namespace

struct OneInstance::Inside {
    void listen() {
        QLocalServer::removeServer(folder.socket());  // of a program that was killed
        QObject::connect(&server, &QLocalServer::newConnection, [this] {
            while (QLocalSocket* socket = server.nextPendingConnection()) serve(*socket, receive);
        });
        server.listen(folder.socket());
    }

    const FilePath path = meeting_place();
    const PrivateFolder folder{path};
    ProcessLock lock;
    Receiver receive;
    QLocalServer server;
};

OneInstance::OneInstance(const std::vector<FilePath>& files, Receiver receive)
    : inside_(std::make_unique<Inside>()) {
    inside_->receive = std::move(receive);
    for (int tries = 0; tries < kTries && inside_->folder.is_ours(); ++tries) {
        if (inside_->lock.lock(inside_->path)) {
            inside_->listen();
            return;
        }
        handed_over_ = hand_over(inside_->folder.socket(), files);
        if (handed_over_) return;
        QThread::msleep(kPauseMilliseconds);
    }
}

OneInstance::~OneInstance() = default;

}  // namespace platform
