#pragma once

#include <cstdint>
#include <memory>

class EPage;

// Brings the reports of a drawn page to another zoom without drawing it; object ids stay. Each zoom starts
// from the values as they were drawn, so that no rounding adds up.
class ReportZoom {
public:
    ReportZoom();
    ~ReportZoom();

    // The scale is in hundredths of a percent; the graphics state has the page's top at that scale.
    void apply(EPage& page, int32_t scale);
    bool applied() const { return as_drawn_ != nullptr; }
    // The page was drawn again.
    void forget();

private:
    struct Reports;
    std::unique_ptr<Reports> as_drawn_;
};
