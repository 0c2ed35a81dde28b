#pragma once

#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/store/undo/edits.h"

// What the menus show of an undoable step, and what the tool that made it wants to know again.
struct DOCUNDOINFO {
    uint32_t id = 0;
    TMXTOOLID tool = kNoTool;
    int32_t name_id = 0;  // the text that names the step; 0: `name` does
    std::string name;
    std::vector<uint8_t> tool_data;

    // What the tool kept with SetUndoToolData; nothing when it kept nothing of that size.
    template <class Kept>
    std::optional<Kept> ToolDataAs() const {
        static_assert(std::is_trivially_copyable_v<Kept>);
        if (tool_data.size() != sizeof(Kept)) return {};
        Kept kept;
        std::memcpy(&kept, tool_data.data(), sizeof kept);
        return kept;
    }

    // Describes a step of the current document; false and an empty description when there is none.
    bool GetUndoInfo(uint32_t step);
    // The step that undo would revert next, and the one that redo would repeat. Steps that belong to the one
    // before them are passed over unless asked for.
    bool GetCurrentUndoInfo(bool with_system);
    bool GetCurrentRedoInfo(bool with_system);

    bool IsSystemTransaction() const;
    std::string GetString() const;  // the step's name
};
