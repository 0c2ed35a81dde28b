#pragma once

#include <cstdint>
#include <memory>
#include <tuple>

#include "engine/records/rectangles.h"
#include "engine/records/tools.h"

struct EPOINT;
enum HILITE_TYPE : int32_t;

// Kinds of drawn things, as masks of hit tests.
enum ReportKind : uint32_t {
    kReportEntry = 0x1,
    kReportNote = 0x2,
    kReportArticulation = 0x4,
    kReportClef = 0x8,
    kReportExpression = 0x10,
    kReportKey = 0x20,
    kReportMetre = 0x40,
    kReportChord = 0x80,
    kReportFretboard = 0x100,
    kReportLyric = 0x200,
    kReportText = 0x400,
    kReportRepeat = 0x800,
    kReportOssia = 0x1000,
    kReportSmartShape = 0x2000,
    kReportGroupName = 0x8000,
    kReportGroupBracket = 0x10000,
    kReportCell = 0x40000,
    kReportTie = 0x80000,
    kReportTuplet = 0x100000,
    kReportMeasureNumber = 0x200000,
    kReportAudioClip = 0x400000,

    // all that an entry report holds
    kReportsInEntries = kReportEntry | kReportNote | kReportArticulation | kReportExpression | kReportChord |
                        kReportFretboard | kReportLyric,
};

// One drawn thing: where it lies, and the keys that tell what of the score it shows. Drawing files reports in
// the page's tables; a tool finds one again with a probe, a report that has the same keys.
//
// Bounds lie on the page as it is drawn, with all scaling and zoom.
class Report_Object {
public:
    EBOUNDRECT bounds;
    uint32_t objectID = 0;  // in the page's display list; 0 = drawn without one
    int16_t item = 0;       // which of several on the same anchor, mostly the inci of its record

    Report_Object() = default;
    explicit Report_Object(int16_t item) : item(item) {}
    Report_Object(const Report_Object&) = default;
    Report_Object(Report_Object&&) noexcept = default;
    Report_Object& operator=(const Report_Object&) = default;
    Report_Object& operator=(Report_Object&&) noexcept = default;
    virtual ~Report_Object() = default;

    // Whether both show the same thing of the score. The given one's wildcards count.
    virtual bool Equivalent(const Report_Object& other) const = 0;
    virtual TMXTOOLID GetObjectTool() const = 0;  // that edits the thing
    virtual std::unique_ptr<Report_Object> Clone() const = 0;
    virtual void Hilite(HILITE_TYPE type) const;
    virtual bool HitTest(EPOINT place) const;

    EBOUNDRECT GetBoundRect() const { return bounds; }
    // What a click hits: at least as large as a handle on the screen.
    EBOUNDRECT GetBoundRect(bool widened) const { return widened ? WidenToHandle(area()) : bounds; }

    // The same drawn thing. Keys don't count.
    bool operator==(const Report_Object& other) const {
        return objectID == other.objectID && item == other.item && bounds == other.bounds;
    }

protected:
    virtual EBOUNDRECT area() const { return bounds; }

private:
    static EBOUNDRECT WidenToHandle(EBOUNDRECT r);
};

// What a report hangs on.
class IMT_Attached_Report_Obj : public Report_Object {  // a staff in a measure
    using Report_Object::Report_Object;
};
class Entry_Attached_Report_Obj : public IMT_Attached_Report_Obj {
    using IMT_Attached_Report_Obj::IMT_Attached_Report_Obj;
};
class MultiPoint_Report_Obj : public Report_Object {  // two anchors
    using Report_Object::Report_Object;
};
class Page_Attached_Report_Obj : public Report_Object {
public:
    int16_t record = 0;  // the page of an assignment to one page, 0 for one to several

    Page_Attached_Report_Obj() = default;
    explicit Page_Attached_Report_Obj(int16_t record) : record(record) {}
};

// A concrete report. It names its tool and kind, and has a key(): what must agree for two reports to show the
// same thing. Where a key isn't enough it has a Matches of its own.
template <class Self, class Base, ReportKind kind, TMXTOOLID tool>
class ReportOf : public Base {
public:
    static constexpr ReportKind kKind = kind;
    using Base::Base;

    bool Equivalent(const Report_Object& other) const override {
        const Self* same = dynamic_cast<const Self*>(&other);
        return same && self().Matches(*same);
    }
    TMXTOOLID GetObjectTool() const override { return tool; }
    std::unique_ptr<Report_Object> Clone() const override { return std::make_unique<Self>(self()); }

    bool Matches(const Self& other) const { return self().key() == other.key(); }
    // Whether both are items of one anchor: deleting one renumbers the others.
    bool SharesAnchor(const Self&) const { return true; }

private:
    const Self& self() const { return static_cast<const Self&>(*this); }
};
