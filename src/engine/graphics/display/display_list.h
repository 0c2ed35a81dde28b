#pragma once

#include <cstddef>
#include <type_traits>
#include <vector>

#include "engine/graphics/display/box_index.h"
#include "engine/graphics/display/display_records.h"
#include "engine/graphics/display/drawn_objects.h"

class EGraphicsContextHard;
struct GlyphRun;

// What a list plays.
enum PDL_MODE : int32_t {
    PDL_ALL = 0,
    PDL_SELECTED = 1,    // the selected objects with all that they contain, and nothing else
    PDL_UNSELECTED = 2,  // the rest
};

// Records a page while it is drawn, and plays it at any scale and place without laying out or engraving.
// Scales are in hundredths of a percent.
//
//     list.StartRecording(10000);
//     { const OBJECT_MARKER_ADDER mark(DLOBJ_ENTRY); draw_entry(); }
//     list.StopRecording();
//     list.PlayDisplayList(20000);        within a PaintScope; the place of the page is that of the GState
//
// An offset is the place of a record in the order of drawing. It holds until the list is next played, or
// until an object is moved into another one.
class DISPLIST {
public:
    // The list that records at the moment, or none.
    static DISPLIST* pCurrentRecordingList;
    // The same, but none while a pass only measures or a list is played.
    static DISPLIST* recording();

    DISPLIST() = default;
    ~DISPLIST();
    DISPLIST(const DISPLIST&) = delete;

    enum Mode { kIdle = 0, kRecording = 1, kPlaying = 2 };
    Mode GetMode() const { return mode_; }
    int32_t GetDispListSize() const { return int32_t(records_.size()); }

    void NewList();
    // The scale that the page is drawn at from now on, which may be another one each time. Ignored while any
    // list records.
    void StartRecording(int32_t scale);
    void ResumeRecording();
    // Whether anything changed since recording began.
    bool StopRecording();

    // ---- what is recorded. All calls answer the record's offset.

    int32_t AddLine(const EGraphicsContextHard& context, FPOINT from, FPOINT to, EPEN_VMODE mode);
    int32_t AddFigure(const EGraphicsContextHard& context, const FigureView& figure, FigureStyle style);
    int32_t AddText(const EGraphicsContextHard& context, const GlyphRun& text, FPOINT at,
                    const EROTATION& rotation);
    int32_t Add(const DLDATA_XGRAPHIC& graphic);
    int32_t Add(const DLDATA_ICON& icon);
    int32_t Add(const DLDATA_DRAWPAPER& paper);
    int32_t Add(const DLDATA_SETHARDISPS& displacement);
    // To the list that records. -1 when none does.
    template <class Data>
    static int32_t AddToDisplayList(const Data& data) {
        DISPLIST* list = recording();
        return list ? list->Add(data) : -1;
    }

    void BeginClip(const ERECT& rect);
    void EndClip();

    // Answers the object's id: that of the one it takes the place of, or else a new one.
    uint32_t BeginObject(const ObjInfo& object);
    void EndObject(uint32_t id);
    uint32_t GetNextObjectID();

    // ---- playing

    // In one colour instead of the recorded ones if it is given; with the paper, or only what lies on it.
    // False when there is nothing to play.
    bool PlayDisplayList(int32_t scale, PDL_MODE mode = PDL_ALL, const ECOLOR* color = nullptr,
                         bool paper = false);
    // Selects the object too. False when there is none with this id.
    bool PlayObject(int32_t scale, uint32_t id, const ECOLOR* color = nullptr);

    // ---- objects

    bool GetObjectInfo(uint32_t id, ObjInfo& object) const;
    // Of a measure: staff 0; of all layers: layer -1. Answers the id, or 0.
    uint32_t GetParentObject(int16_t staff, int16_t measure, int16_t layer, ObjInfo& object) const;
    // -1 when there is none.
    int32_t FindMeasMarkerObjectOffset(int16_t measure) const;
    int32_t FindInstMeasMarkerObjectOffset(int16_t staff, int16_t measure) const;
    // The innermost object that was drawn last at a place on the device, within so many dots; 0: none.
    uint32_t FindObjectAt(int32_t scale, EHPOINT place, DUNIT within = 2);
    // Appends the ids of the objects that begin at the offsets [from, to); 0 as `to` is the end.
    void GetObjectIDList(int32_t from, int32_t to, std::vector<uint32_t>& ids) const;

    // 0 selects or deselects all. False when there is none.
    bool SelectObject(uint32_t id) { return set_selected(id, true); }
    bool DeselectObject(uint32_t id) { return set_selected(id, false); }
    bool SelectObjectAtOffset(int32_t offset);

    // Moves what is selected of the object by a distance on the device, as the list was last drawn. A colour
    // takes the place of the one that each object is drawn in; without a distance nothing happens.
    bool OffsetObject(uint32_t id, DUNIT dx, DUNIT dy, const ECOLOR* color = nullptr);

    // Whether it was selected. 0 deletes all objects.
    bool DeleteObject(uint32_t id);
    void DeleteSelectedObjects();

    // Makes the object the last thing that is drawn in the one of this place in the score.
    bool MoveObjectIntoParentObject(uint32_t id, int16_t staff, int16_t measure, int16_t layer);
    // Many at once cost as much as one. None may lie in another of them, or be there twice.
    struct Adoption {
        uint32_t id;
        int16_t staff, measure, layer;
    };
    bool MoveObjectsIntoParentObjects(const std::vector<Adoption>& adoptions);
    // The same into the object of an id; with `below` they are the first that it draws.
    void MoveObjectsIntoObject(const std::vector<uint32_t>& ids, uint32_t parent, bool below);
    // Objects come to be drawn where others were, which are deleted.
    struct Replacement {
        uint32_t id, old;
    };
    void ReplaceObjects(const std::vector<Replacement>& replacements);

private:
    DISPLIST& operator=(DISPLIST&&) = default;

    friend class DisplayListPlayer;
    using Record = display_list::Record;
    using Box = display_list::Box;
    using Kind = display_list::Kind;
    using State = display_list::State;

    uint32_t state_now();
    int32_t append(const Record& record, const Box& box);
    Box kept(Box on_device) const;
    template <class T>
    void put(const T* items, size_t count);
    template <class T>
    T* at(const Record& record, size_t offset = 0) {
        return reinterpret_cast<T*>(&bytes_[record.data + offset]);
    }

    bool set_selected(uint32_t id, bool selected);
    // The selected objects between two offsets that lie in no other selected one there, in their order.
    std::vector<ObjInfo> selected_objects(int32_t first, int32_t last) const;
    void erase(int32_t object);
    void move(const ObjInfo& object, float dx, float dy);
    void recolor(const ObjInfo& object, const ECOLOR& color);
    struct Move {
        int32_t start, end, before;  // offsets: of an object, and of the record that is to follow it
    };
    bool reorder(std::vector<Move> moves);
    // Closes the gaps that deleted objects left, once they are worth it.
    void compact();
    size_t size_of(const Record& record);

    std::vector<Record> records_;
    std::vector<Box> boxes_;  // one for each record
    BoxIndex index_;
    std::vector<std::byte> bytes_;  // what the records name by `data`
    std::vector<State> states_;
    std::vector<EPEN> pens_;
    std::vector<display_list::TextFont> fonts_;
    std::vector<display_list::ClipArea> clips_;
    DrawnObjects objects_;
    std::vector<ObjInfo> open_;
    int32_t deleted_ = 0;  // records of kind kNone

    // The list keeps all as it was drawn at its own scale.
    int32_t scale_ = 0, dots_per_inch_ = 0;
    // What scalings and lengths of the device are multiplied by to be kept.
    float percent_ = 1, dots_ = 1;
    double shown_ = 1;  // dots of the latest picture for one of the list

    // What the next records depend on besides the GState.
    DUNIT dx_, dy_;
    int32_t clip_ = -1;

    uint32_t last_id_ = 0;
    Mode mode_ = kIdle;
    bool modified_ = false;
};
