#include "engine/libraries/packets/library_file.h"

#include <strings.h>

#include <algorithm>

#include "engine/files/conversion.h"
#include "engine/files/file_kind.h"
#include "engine/graphics/fonts/document_fonts.h"
#include "engine/libraries/packets/asks.h"
#include "engine/store/tags.h"

namespace {

constexpr uint32_t kLastVersionWithoutEncoding = 0x07010301;
constexpr int16_t kThisApplication = 8, kThisPlatform = 1;
constexpr int16_t kFirstTextFont = 1;

ORVENA_ERROR read_library_header(LIBFILE& file) {
    OrvenaFileHeader header;
    if (const ORVENA_ERROR error = header.ReadOrvenaFileHeader(file)) return error;
    if (file.version > kCurrentFileVersion) return kFileTooNew;
    file.headerVersion = header.versions[kLastSavedRecord].compatibility;
    file.programVersion = header.versions[kLastSavedRecord].program_version;
    file.texts.encoding = file.headerVersion <= kLastVersionWithoutEncoding
                              ? GetTextEncodingForOldFile(&header, false)
                              : header.GetTextEncoding();
    return 0;
}

ORVENA_ERROR check_library(LIBFILE& file, EFILE_TYPE expected) {
    EFILE_TYPE kind = kUnknownFile;
    const ORVENA_ERROR error = IdentifyOrvenaFile(file, kind);
    if (error && error != kFileKindUnknown) return error;
    if (kind == expected) return read_library_header(file);
    // A file with a header has a version, whatever became of its segments.
    return kind == kUnknownFile && !file.version ? 0 : kFileKindUnknown;
}

}  // namespace

bool LIBRUSEDFILE::LibraryHasBeenRead(int16_t tag, uint16_t number, uint16_t& new_number) {
    const auto [place, is_new] = used_.try_emplace({tag, number}, new_number);
    new_number = place->second;
    return !is_new;
}

uint16_t* LIBRUSEDFILE::SearchLibrUsed(int16_t tag, uint16_t number) {
    const auto found = used_.find({tag, number});
    return found == used_.end() ? nullptr : &found->second;
}

struct READLIB::List {
    std::vector<Packet> packets;  // the last one is the null packet
    std::map<std::pair<int16_t, uint16_t>, size_t> first;
};

ORVENA_ERROR READLIB::GetNextLibPacket(LIBFILE& file) {
    ORVENA_ERROR error = 0;
    if (list_)
        current_ = list_->packets[index_ = std::min(index_ + 1, list_->packets.size() - 1)];
    else
        current_ = LIBPACKET::GetNextLibPacket(file, error);
    return error;
}

ORVENA_ERROR READLIB::LoadList(LIBFILE& file) {
    *this = {};
    const auto list = std::make_shared<List>();
    do {
        if (const ORVENA_ERROR error = GetNextLibPacket(file)) return error;
        if (current_->id < kFirstDetailTag || current_->id == kFontNamePacket)
            list->first.try_emplace({current_->id, current_->cmper}, list->packets.size());
        list->packets.push_back(current_);
    } while (current_->id != kNullPacket);
    list_ = list;
    current_ = list->packets.front();
    return 0;
}

bool READLIB::seek(int16_t id, uint16_t number) {
    if (!list_) return false;
    const auto found = list_->first.find({id, number});
    if (found == list_->first.end()) return false;
    current_ = list_->packets[index_ = found->second];
    return true;
}

uint16_t LIBFILE::claim(int number) {
    if (!number && !error) error = kRecordNotStored;
    return uint16_t(number);
}

int16_t LIBFILE::GetIncident(int16_t tag, uint16_t cmper) {
    int16_t& inci = incidents_.try_emplace({tag, cmper}, -1).first->second;
    return inci = int16_t(std::min(inci + 1, kMaxIncis));
}

int16_t LIBFILE::ProcessFont(const EFONTINFO& info, const std::string& name) {
    // The music font serves only where no other one has its name.
    for (const int16_t lowest : {kFirstTextFont, int16_t(0)})
        if (const int16_t font = MatchOrvenaFontName(name, lowest, &info); font >= 0) return font;
    for (const auto& [missing, font] : substitutes_)
        if (!strcasecmp(missing.c_str(), name.c_str())) return font;
    if (name.empty()) return kFirstTextFont;

    const MissingFont answer = AskAboutFont(name);
    if (answer.stop) {
        error = kReadingStopped;
        return -1;
    }
    if (answer.substitute) return substitutes_.emplace_back(name, *answer.substitute).second;
    return std::max(AddOrvenaFont(name, kFirstTextFont, info), kFirstTextFont);
}

ORVENA_ERROR OpenTamsorLibrary(LIBFILE& file, EFILE_TYPE expected) {
    file = LIBFILE(static_cast<const ORVENAFILE&>(file));
    file.version = 0;
    file.swapped = false;
    file.application = file.platform = -1;
    ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_READ);
    if (error) return error;
    if (!(error = check_library(file, expected))) error = file.SetOrvenaFilePos(0);
    if (error) file.CloseOrvenaFile();
    return file.error = error;
}

ORVENA_ERROR WritePacketFile(LIBFILE& file, EFILE_SEG segment, const std::function<void()>& write_packets) {
    file.error = 0;
    if (const ORVENA_ERROR error = file.OpenOrvenaFile(EFILE_WRITE)) return error;
    ORVENA_ERROR error = OrvenaFileHeader().WriteNewOrvenaFileHeader(file, kCurrentFileVersion);
    file.version = file.headerVersion = kCurrentFileVersion;
    file.programVersion = kCurrentProgramVersion;
    file.application = kThisApplication;
    file.platform = kThisPlatform;

    const int32_t head = file.GetOrvenaFilePos();
    if (!error) error = WriteOrvenaFileSegmentHeader(file, head, segment, 0, false);
    if (!error) write_packets(), error = file.error;
    const auto length = uint32_t(file.GetOrvenaFilePos() - head) - kSegmentHeadSize;
    if (!error) error = WriteOrvenaFileSegmentHeader(file, head, segment, length, true);
    const ORVENA_ERROR closing = file.CloseOrvenaFile();
    return file.error = error ? error : closing;
}

std::string ReadLibString(LIBFILE& file, int16_t tag, uint16_t cmper, size_t most) {
    std::string text;
    while (const auto packet = file.take<OTLIB>(tag, cmper)) {
        const char* bytes = reinterpret_cast<const char*>(&packet->record);
        const std::string_view piece(bytes, strnlen(bytes, kOtherSize));
        text += piece.substr(0, most - text.size());
        if (piece.size() == kOtherSize) continue;
        // Old writers put one more piece behind the text's end.
        if (const OTLIB* spare = file.peek<OTLIB>(tag); spare && spare->cmper == cmper && !piece.empty()) {
            file.ResetIncident(tag, cmper);
            file.next();
        }
        break;
    }
    return text;
}
