#pragma once

#include "app/dialogs/notice.h"
#include "engine/utility/files/file_object.h"

// Before an assessment: where to get the program with which pieces are practised.
class BrightplayAccompSplashDialog : public KCNoticeWithEnd {
public:
    BrightplayAccompSplashDialog() : KCNoticeWithEnd(29815, showDialog) {}
    inline static bool showDialog = true;  // until the person has had enough of it

private:
    bool OnInitDialog() override;
};

// Asks for the score that accompanies a document which is saved as an exercise.
class KCSaveAsBPXExercise : public KCTamsorDialog {
public:
    KCSaveAsBPXExercise() : KCTamsorDialog(29816) {}

    ORVENAFILE accompaniment;
    bool has_accompaniment = false;

private:
    enum Item : int16_t { kChoose = 4, kAccompaniment };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
};
