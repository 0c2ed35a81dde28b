#include "app/setup/exercises/key_and_articulation_page.h"

#include "app/setup/exercises/articulation_tiles.h"

bool WizardExerciseKeyArtic::OnInitDialog() {
    ShowKey(exercise_->key);
    ShowArticulationTiles(dialog(), at(kPatterns), exercise_->tuplet, exercise_->articulation,
                          [this](int pattern) { exercise_->articulation = pattern; });
    return true;
}

void WizardExerciseKeyArtic::KeyChosen(uint16_t key) {
    exercise_->key = key;
    const std::string name_of_key = NameOfExerciseKey(key);
    SetDlgItemText(kExerciseName, exercise_->display_name + (name_of_key.empty() ? "" : ", " + name_of_key));
}
