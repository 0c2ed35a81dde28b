#pragma once

#include <vector>

#include "engine/graphics/display_records.h"

// An object in a list: the offsets of its marks among the records. `end` is -1 while it is open.
struct ObjInfo {
    DISPLIST_INSTRUCTION code = DL_NONE;
    uint32_t id = 0;
    int32_t start = -1, end = -1;
};

// Records a page while it is drawn, so that it can be painted again without laying out or engraving.
class DISPLIST {
public:
    // The list that records at the moment, or none.
    static DISPLIST* pCurrentRecordingList;

    DISPLIST() = default;
    ~DISPLIST();
    DISPLIST(const DISPLIST&) = delete;
    DISPLIST& operator=(const DISPLIST&) = delete;

    enum Mode { kIdle = 0, kRecording = 1, kPlaying = 2 };
    Mode GetMode() const { return mode_; }
    int32_t GetDispListSize() const { return int32_t(records_.size()); }

    void NewList();
    // In hundredths of a percent: the scale that the page is drawn at. Ignored while any list records.
    void StartRecording(int32_t scale);
    void ResumeRecording() { StartRecording(scale_); }
    // Whether anything changed since recording began.
    bool StopRecording();

    // Answers the record's offset, or -1 when nothing records or the pass only measures. A mark that begins
    // an object takes the place of the one with `id`; without an id it gets a new one there.
    int32_t Add(const DLDATA& record, uint32_t* id = nullptr);
    static int32_t AddToDisplayList(const DLDATA& record, uint32_t* id = nullptr) {
        return pCurrentRecordingList ? pCurrentRecordingList->Add(record, id) : -1;
    }
    uint32_t GetNextObjectID();

    // Whether it was selected.
    bool DeleteObject(uint32_t id);

    const std::vector<DLDATAPTR>& records() const { return records_; }
    const std::vector<ObjInfo>& objects() const { return objects_; }

private:
    std::vector<DLDATAPTR> records_;
    std::vector<ObjInfo> objects_;  // closed ones, in the order of closing
    std::vector<ObjInfo> open_;
    uint32_t last_id_ = 0;
    int32_t scale_ = 0;
    Mode mode_ = kIdle;
    bool modified_ = false;
};
