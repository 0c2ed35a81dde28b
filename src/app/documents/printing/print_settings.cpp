#include "app/documents/printing/print_settings.h"

#include <algorithm>
#include <cstring>
#include <set>

#include "engine/utility/texts/entities.h"
#include "engine/utility/texts/numbers.h"
#include "platform/texts.h"

namespace {

constexpr std::string_view kPdfExtension = ".pdf";
constexpr size_t kLongestPdfName =
    200;  // bytes; leaves room for a number and for the name while it is written

bool has_pdf_extension(const platform::FilePath& file) {
    return strcasecmp(file.extension().c_str(), kPdfExtension.data()) == 0;
}

// With the hyphens that a person meant, and "1-2" for "-2".
std::string whole_ranges(std::string typed) {
    for (const char* dash : {"\u2010", "\u2011", "\u2012", "\u2013", "\u2014", "\u2212"})
        replace_all(typed, dash, "-");
    std::string whole;
    for (const char c : typed) {
        const size_t before = whole.find_last_not_of(' ');
        if (c == '-' && (before == whole.npos || whole[before] == ',')) whole += '1';
        whole += c;
    }
    return whole;
}

std::vector<int16_t> listed_pages(const std::string& typed, int16_t first, int16_t last) {
    const std::string ranges = whole_ranges(typed);
    std::vector<int16_t> pages;
    for (const char* cursor = ranges.c_str(); *cursor;) {
        int16_t from, to;
        cursor = GetRangeFromString(cursor, from, to);
        if (to == 0) to = std::max(from, last);  // "3-"
        const int step = from < to ? 1 : -1;
        for (int page = from; page != to + step; page += step) {
            if (page < first || page > last) return pages;
            pages.push_back(int16_t(page));
        }
    }
    return pages;
}

}  // namespace

std::string KCPrintSettings::GetDestBaseCopy() const {
    return (has_pdf_extension(file) ? file.stem() : file.filename()).string();
}

void KCPrintSettings::SetDestFN(std::string_view new_name) {
    if (!IsDestFile()) return;
    std::string clean(new_name);
    for (char& c : clean) c = c == '/' ? '-' : uint8_t(c) < ' ' ? ' ' : c;
    clean += has_pdf_extension(file) ? file.extension().string() : kPdfExtension;
    file.replace_filename(clean);
}

std::vector<KCPrintSettings> KCPrintSettings::OneForEach(const std::vector<std::string>& names) const {
    std::vector<KCPrintSettings> jobs;
    std::set<platform::FilePath> taken;
    for (const std::string& each : names) {
        KCPrintSettings& job = jobs.emplace_back(*this);
        job.name = each;
        if (!IsDestFile()) continue;
        const std::string base(platform::cut_text(each, kLongestPdfName));
        job.SetDestFN(base);
        for (int number = 2; !taken.insert(job.file).second; ++number)
            job.SetDestFN(base + " " + std::to_string(number));
    }
    return jobs;
}

std::vector<int16_t> SelectedPages(const TPrintSettings& options, int16_t count) {
    const auto first = int16_t(std::clamp<int32_t>(options.firstPage, 1, INT16_MAX));
    const auto last = options.lastPage < 0 || options.lastPage > count ? count : int16_t(options.lastPage);
    if (!options.pageRanges.empty()) return listed_pages(options.pageRanges, first, last);
    std::vector<int16_t> pages;
    for (int page = first; page <= last; ++page)
        if (options.parity != (page % 2 ? kEvenPages : kOddPages)) pages.push_back(int16_t(page));
    if (options.reverse) std::ranges::reverse(pages);
    return pages;
}
