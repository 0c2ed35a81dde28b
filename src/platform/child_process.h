#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>
#include <string>
#include <vector>

namespace platform {

// A program of this machine that turns some bytes into others, which come from anywhere and may attack it.
struct ChildTask {
    std::vector<std::string> command;  // its name, looked for as a shell does, and each argument as it is
    std::span<const std::byte> input;
    std::size_t most_output = std::size_t{1} << 28;
    std::chrono::seconds most_time{10};
    std::uint64_t most_memory = std::uint64_t{1} << 30;
};

// Gives the program its input through a pipe and answers what it writes, once it has ended well. Nothing when
// it is missing, fails, or wants more than it may have; then it is ended with all that it has started. It
// sees an empty folder of its own for temporary files, and little of our environment.
std::optional<std::vector<std::byte>> run_child(const ChildTask& task);

// The same for output without end, which is read while the program makes it; whenever nobody reads, it waits.
// The task's input and most_output don't count, and its time is that of the processor. For one thread.
class ChildOutput {
public:
    // Reading ends when `stop` is asked for.
    ChildOutput(const ChildTask& task, std::stop_token stop);
    ~ChildOutput();  // ends the program with all that it has started

    // Fills the buffer; false when there isn't so much any more.
    bool read(std::span<std::byte> buffer);

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace platform
