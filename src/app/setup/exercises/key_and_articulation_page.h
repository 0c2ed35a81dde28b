#pragma once

#include <optional>

#include "app/setup/exercises/exercise.h"
#include "app/setup/exercises/setting_pages.h"

// The page on which a chosen exercise gets its key, and a pattern of articulation. An exercise that takes
// none needs no such page.
class WizardExerciseKeyArtic : public WizardKeyPage {
public:
    // The exercise is there whenever the page is shown.
    WizardExerciseKeyArtic(int16_t id, std::optional<KCExercise>& exercise)
        : WizardKeyPage(id, kKeyPicture), exercise_(exercise) {}

protected:
    enum Item : int16_t { kExerciseName = 2, kKeyPicture, kKeyMode = 5, kPatterns };

    bool OnInitDialog() override;
    void KeyChosen(uint16_t key) override;
    int16_t FirstItem() const override { return kKeyMode; }

private:
    std::optional<KCExercise>& exercise_;
};
