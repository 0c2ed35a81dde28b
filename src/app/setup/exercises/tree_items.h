#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/score/staves/staff_groups.h"

// An item of a tree owns those below it. Derive the items of a tree from the node of their own kind.
template <class Item>
class KCTreeNode {
public:
    std::vector<std::unique_ptr<Item>> children;
    Item* parent = nullptr;  // of a root: null

    // Takes the item with all that lies below it. Answers its place among the children.
    int AddChild(Item item) {
        auto& child = children.emplace_back(std::make_unique<Item>(std::move(item)));
        child->parent = static_cast<Item*>(this);
        for (auto& below : child->children) below->parent = child.get();
        return int(children.size()) - 1;
    }
    void ClearTreeNode() { children.clear(), parent = nullptr; }
};

// An exercise of the library, or a group of them.
struct KCExerciseTreeItem : KCTreeNode<KCExerciseTreeItem> {
    std::string name;   // of its file; a group has none
    std::string label;  // as the tree shows it
    std::string path;   // the labels that lead to it, and its own
    bool tuplet = false;
    bool description = false;  // only to be read
    bool rhythm = false;       // without a choice of articulations
    bool minor = false;

    // The first child with exactly this label; -1: none.
    int IsChildItem(const std::string& label) const;
};

// The trees of staves in parts, and of styles for new documents. No dialog of this edition fills them.
struct KCGroupStaffTreeItem : KCTreeNode<KCGroupStaffTreeItem> {
    std::string label;
    NEWGROUP group;
    int16_t number = 0;
};
struct KCDocumentStyleTreeItem : KCTreeNode<KCDocumentStyleTreeItem> {
    std::string label, text;
};
