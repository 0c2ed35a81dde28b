#pragma once

#include <optional>

#include "app/setup/exercises/exercise_library.h"
#include "app/setup/wizard/wizard_sheet.h"
#include "platform/drawing/images.h"

// A page on which an exercise of the library is chosen, and seen.
class WizardSelectExercise : public KCWizardPage {
public:
    WizardSelectExercise(int16_t id, platform::FilePath folder);

    bool HasExercises() const { return !library_.root.children.empty(); }

protected:
    enum Item : int16_t { kTree = 2, kPreview };

    bool OnInitDialog() override;
    bool OnSetActive() override;
    bool OnKillActive() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    int16_t FirstItem() const override { return kTree; }

    const KCExerciseTreeItem* selected() const { return selected_; }
    bool is_preview_open() const { return preview_.has_value(); }

private:
    void select(const KCExerciseTreeItem* item);
    void paint_preview(platform::Canvas& canvas, const EHRECT& rect) const;

    const platform::FilePath folder_;
    KCExerciseTreeList library_;
    KCTreeControl tree_;
    const KCExerciseTreeItem* selected_ = nullptr;
    std::optional<platform::Image> preview_;  // of the selected exercise
};
