#pragma once

#include <cstdint>

#include "engine/score/attached/ossias.h"

// The first fragment of an ossia.
struct OssiaRecords {
    OssiaMusic music;
    OssiaHeader header;
    OssiaBounds bounds;

    bool Load(uint16_t ossia);
    void Save(uint16_t ossia) const;
};

// Where an ossia is to stand: in a measure, or on a page.
struct OssiaAnchor {
    int16_t measure = 1, page = 1;
    bool in_measure = true;
    bool can_change = false;
};

// What the ossia shows and how. Brackets are stored at once, within the caller's Edit. These dialogs change
// nothing after Cancel.
bool OssiaMeasureDesignerDialog(OssiaRecords& ossia, OssiaAnchor& anchor);

bool MeasOssiaAssignDialog(MeasOssiaAssign& assignment);
bool PageOssiaAssignDialog(PageOssiaAssign& assignment);
