#pragma once

#include <memory>

#include "engine/records/graphic_id.h"
#include "engine/records/placed_graphic.h"
#include "engine/records/points.h"
#include "engine/records/rectangles.h"

// How a picture hangs on the current page: at which scale it is drawn, and from where its place counts. This
// one hangs on nothing, as those in shapes do.
//
// A picture's own rectangle is in OVPU at that scale. It is drawn within an ESCALING of percent().
class Attacher {
public:
    virtual ~Attacher() = default;

    bool hidden = false;

    virtual int32_t GetPercent() const { return 10000; }  // hundredths, with the zoom
    virtual int32_t GetHorizPercent() const { return GetPercent(); }
    float percent() const { return float(GetPercent()) / 100; }
    // Where places count from: on the page as it is drawn, and in the window.
    virtual EPOINT GetPageRef() const { return {}; }
    EHPOINT GetDeviceRef() const;
    virtual bool OnPage(int16_t) const { return true; }
    virtual bool IsRightPage() const { return false; }  // whether its place for right pages holds

    // As the record has it for this page.
    ERECT StoredRect(const TGRAPHIC& graphic) const;
    // Between the stored rectangle and the one that the picture covers.
    void Align(ERECT& rect) const;
    void UnAlign(ERECT& rect) const;

    // Distances; y turns round.
    EPOINT DeviceToOVPUDist(EHPOINT distance) const;
    EHPOINT OVPUToDeviceDist(EPOINT distance) const;
    EPOINT OVPUToEMUDist(EPOINT distance) const;  // to the scaling that is set now
    EPOINT MakeOffset(EHPOINT place, EHPOINT reference) const;

    // From and to the stored rectangle.
    EHRECT RectToDeviceRect(ERECT rect) const;
    ERECT DeviceRectToRect(const EHRECT& device) const;
    ERECT RectToEMURect(
        const ERECT& rect) const;  // its corner at the scaling that is set now, its size as it is

protected:
    virtual EPOINT alignment_shift(const ERECT&) const { return {}; }
};

class PageAttacher : public Attacher {
public:
    explicit PageAttacher(const TGRAPHIC& graphic) : graphic_(graphic) {}

    int32_t GetPercent() const override;
    EPOINT GetPageRef() const override;
    bool OnPage(int16_t page) const override;  // by the number that all parts know it by
    bool IsRightPage() const override;
    uint16_t alignment() const { return IsRightPage() ? graphic_.rightAlign : graphic_.leftAlign; }

private:
    EPOINT alignment_shift(const ERECT& rect) const override;

    TGRAPHIC graphic_;
};

// Its place counts from the left edge of the measure, at the top of the staff.
class MeasureAttacher : public Attacher {
public:
    MeasureAttacher(int16_t staff, int16_t measure) : staff_(staff), measure_(measure) {}

    int32_t GetPercent() const override;
    int32_t GetHorizPercent() const override;
    EPOINT GetPageRef() const override;

private:
    int16_t staff_, measure_;
};

std::unique_ptr<Attacher> MakeAttacher(const GraphicID& id, const TGRAPHIC& graphic);
