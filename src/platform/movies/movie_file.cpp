#include "platform/movies/movie_file.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <sstream>

namespace platform {

namespace {

// It reserves far more than it uses.
constexpr uint64_t kMostMemory = uint64_t{4} << 30;
constexpr std::chrono::seconds kMostWork = std::chrono::hours(4);
constexpr double kUsualRate = 25, kHighestRate = 60;
constexpr int32_t kLongestMovie = 24 * 3600 * 1000;

// A path is no address or option, and the file may name no others on the net.
std::vector<std::string> input_of(const FilePath& path) {
    return {"-protocol_whitelist", "file", "-i", "file:" + path.string()};
}

// The value after "key=" in a line of such pairs; empty: it isn't there.
std::string value_of(const std::string& line, const std::string& key) {
    std::istringstream pairs(line);
    for (std::string pair; std::getline(pairs, pair, '|');)
        if (pair.starts_with(key + '=')) return pair.substr(key.size() + 1);
    return {};
}

// As "30000/1001" or "4:3"; 0 when it is none.
double ratio_of(const std::string& text) {
    char* rest = nullptr;
    const double above = std::strtod(text.c_str(), &rest), below = *rest ? std::strtod(rest + 1, nullptr) : 1;
    return above > 0 && below > 0 && std::isfinite(above / below) ? above / below : 0;
}

void read_picture_stream(MovieFile& movie, const std::string& line) {
    double width = ratio_of(value_of(line, "width")), height = ratio_of(value_of(line, "height"));
    if (const double stretch = ratio_of(value_of(line, "sample_aspect_ratio")); stretch > 0) width *= stretch;
    if (std::abs(std::atoi(value_of(line, "rotation").c_str())) % 180 == 90) std::swap(width, height);
    if (!(width >= 1 && height >= 1)) return;
    const double scale = std::min(1.0, MovieFile::kMostDots / std::max(width, height));
    movie.width = std::max(int(width * scale), 1), movie.height = std::max(int(height * scale), 1);
    const double rate = ratio_of(value_of(line, "avg_frame_rate"));
    movie.pictures_per_second = rate > 0 ? std::clamp(rate, 1.0, kHighestRate) : kUsualRate;
}

ChildTask decoding(const FilePath& path, int32_t time, const std::vector<std::string>& output) {
    ChildTask task{.command = {"ffmpeg", "-nostdin", "-v", "quiet", "-threads", "2", "-noaccurate_seek",
                               "-ss", std::to_string(time) + "ms"},
                   .input = {},
                   .most_time = kMostWork,
                   .most_memory = kMostMemory};
    for (const auto& words : {input_of(path), output, {"pipe:1"}})
        task.command.insert(task.command.end(), words.begin(), words.end());
    return task;
}

}  // namespace

std::optional<MovieFile> MovieFile::open(const FilePath& path) {
    ChildTask task{.command = {"ffprobe", "-v", "quiet", "-of", "compact=p=0", "-show_entries",
                               "stream=codec_type,width,height,sample_aspect_ratio,avg_frame_rate:"
                               "stream_disposition=attached_pic:stream_side_data=rotation:"
                               "format=format_name,duration"},
                   .input = {},
                   .most_output = 1 << 20,
                   .most_memory = kMostMemory};
    const std::vector<std::string> input = input_of(path);
    task.command.insert(task.command.end(), input.begin(), input.end());
    const auto answer = run_child(task);
    if (!answer) return {};

    MovieFile movie{.path = path};
    std::istringstream lines(std::string(reinterpret_cast<const char*>(answer->data()), answer->size()));
    for (std::string line; std::getline(lines, line);) {
        const std::string kind = value_of(line, "codec_type");
        movie.has_sound |= kind == "audio";
        // The cover of a record is no film.
        if (kind == "video" && !movie.width && value_of(line, "disposition:attached_pic") != "1")
            read_picture_stream(movie, line);
        if (value_of(line, "format_name") == "tty") return {};  // plain text, which it would film
        if (const double seconds = ratio_of(value_of(line, "duration")); seconds > 0)
            movie.length = int32_t(std::lround(std::min(seconds * 1000, double(kLongestMovie))));
    }
    const bool plays = movie.length > 0 && (movie.width || movie.has_sound);
    return plays ? std::optional(movie) : std::nullopt;
}

ChildTask MovieFile::pictures_from(int32_t time) const {
    const std::string size = std::to_string(width) + ':' + std::to_string(height);
    return decoding(path, time,
                    {"-an", "-vf",
                     "tpad=stop_mode=clone:stop=-1,fps=" + std::to_string(pictures_per_second) +
                         ":start_time=0:round=up,scale=" + size,
                     "-f", "rawvideo", "-pix_fmt", "bgra"});
}

ChildTask MovieFile::sound_from(int32_t time, int rate) const {
    return decoding(path, time,
                    {"-vn", "-af", "atrim=start=0", "-ac", "2", "-ar", std::to_string(rate), "-f", "f32le"});
}

}  // namespace platform
