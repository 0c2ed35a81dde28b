#pragma once

#include "app/dialogs/items/tree.h"
#include "app/setup/exercises/tree_items.h"
#include "platform/files/files.h"

// Ready-made exercises: a folder of scores, and a list that puts them into groups. None come with the
// program.

platform::FilePath GetExercisesPath();

// The score of an exercise; empty for a name that would lead out of the folder.
platform::FilePath FileOfExercise(const platform::FilePath& folder, const std::string& name);

struct KCExerciseTreeList {
    KCExerciseTreeItem root;  // never shown

    // From the folder's list. Without one there are no exercises.
    void Load(const platform::FilePath& folder);
    // The rows' data are their items.
    void InitializeTreeCtrl(KCTreeControl& tree) const;
};
