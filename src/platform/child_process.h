#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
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

}  // namespace platform
