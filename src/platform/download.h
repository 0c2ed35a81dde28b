#pragma once

#include <chrono>
#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace platform {

// Fetches what a web server answers, while the event loop goes on. The system's proxy applies. No cookie,
// password or language is sent, and redirects lead at most from http to https. Destroying it ends it.
class Download {
public:
    struct Task {
        std::string address;
        std::size_t most_bytes = std::size_t{1} << 20;  // a longer answer fails
        std::chrono::milliseconds most_time = std::chrono::minutes(5);
    };
    // `ended` gets the whole answer, or nothing when it failed. `progress` gets per cents, where the server
    // says how much comes.
    Download(const Task& task, std::function<void(std::optional<std::string>)> ended,
             std::function<void(int)> progress = {});
    ~Download();

private:
    struct Inside;
    std::shared_ptr<Inside> inside_;
};

// The host of an https address that names no user, as it is sent; empty for any other address.
std::string host_of_safe_address(const std::string& address);

// A certificate in PEM that downloads trust beside the system's own; for tests, which run their own server.
extern std::string added_certificate;

}  // namespace platform
