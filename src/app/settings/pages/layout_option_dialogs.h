#pragma once

#include <limits>

#include "app/dialogs/dialog_class.h"

// Dialogs that only gather options for operations on systems and pages. OK keeps them.

class KCSpaceSystemsEvenly : public KCTamsorDialog {
public:
    KCSpaceSystemsEvenly() : KCTamsorDialog(29463) {}

    enum Pages : int16_t { kPageInView = 3, kAllPages = 4, kPageRange = 5 };
    inline static int16_t m_nCurrentRadioButton = kAllPages;
    inline static int32_t m_nFirstPage = 0, m_nLastPage = 0;  // 0: the first, the last
    inline static int32_t m_nPercentFull = 25, m_nNbrSystemsPerPage = 4;
    inline static bool m_bNbrOfSystems = false, m_bReflowSystems = false;

private:
    enum Item : int16_t { kPage = 6, kFrom, kTo, kFixedNumber, kReflow, kAsTheyAre, kPerPage, kPercent };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void enable_items();
};

class KCInsertSystems : public KCTamsorDialog {
public:
    KCInsertSystems() : KCTamsorDialog(29464) {}

    inline static int16_t m_nNumSystems = 1, m_nStartingSys = 1, m_nNumMeasPerSys = 4;
    inline static bool m_bDoSpaceSystems = true;

private:
    enum Item : int16_t { kSystems = 3, kMeasures = 4, kStart = 5, kSpaceEvenly = 7 };

    bool OnInitDialog() override;
    void OnOK() override;
};

class KCSSOptimizeDlg : public KCTamsorDialog {
public:
    KCSSOptimizeDlg() : KCTamsorDialog(29465) {}

    inline static bool m_bOptimize = true, m_bChangeWholeDoc = true;
    inline static int32_t m_nStartSys = 1, m_nEndSys = std::numeric_limits<int32_t>::max();
    inline static bool m_bRemoveEmptyStaves = true, m_bAskBeforeRemove = false, m_bKeepAtLeastOne = true;

private:
    enum Item : int16_t { kOptimize = 3, kUndoIt, kRemoveEmpty, kAsk, kKeepOne, kWhole, kRange, kFrom, kTo };

    bool OnInitDialog() override;
    intptr_t OnWM_COMMAND(int item, int notify, intptr_t, intptr_t) override;
    void OnOK() override;
    void enable_items();
};

// Answers only whether a person said OK.
class KCPageAttributes : public KCTamsorDialog {
public:
    KCPageAttributes() : KCTamsorDialog(29466) {}

private:
    enum Item : int16_t { kPageSize = 3, kPageMargins = 4 };

    intptr_t OnWM_COMMAND(int item, int, intptr_t, intptr_t) override {
        return item == kPageSize || item == kPageMargins;
    }
};
