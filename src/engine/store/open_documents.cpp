#include "engine/store/open_documents.h"

#include <optional>
#include <utility>
#include <vector>

#include "engine/store/asks.h"
#include "engine/store/document_store.h"
#include "engine/store/options/options.h"
#include "engine/store/parts/part_definition.h"

namespace {

constexpr int16_t kNotOpen = -101;

// By number; a closed document leaves its place empty, and 0 is no document.
std::vector<std::optional<ORVENA_DOCUMENT>> open_documents(1);

ORVENA_DOCUMENT* find(int16_t document) {
    const auto place = static_cast<size_t>(document);
    return document > 0 && place < open_documents.size() && open_documents[place] ? &*open_documents[place]
                                                                                  : nullptr;
}

int16_t being_read = 0;
constexpr int16_t kWaitingOptions = INT16_MAX - 1;  // no open document reaches it

// Where the options of a document are while another one has the variables.
int16_t keeper_of_options(int16_t document) { return document == being_read ? kWaitingOptions : document; }

// What only one document can have in use goes back to it. No document is current then.
int16_t leave_current() {
    const int16_t document = CurrOrvenaDocClass::CurrentOrvenaDocument;
    if (ORVENA_DOCUMENT* record = find(document)) {
        record->savedRegion = GetCurrentRegion(true);
        record->savedRegionPart = GetCurrentRegionPartID();
        record->savedPart = CurrOrvenaDocClass::CurrentOrvenaPart;
        const StCurrentDocument keeper(keeper_of_options(document));
        PackGlobalsUnlogged();
    }
    CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
    CurrOrvenaDocClass::CurrentOrvenaPart = 0;
    ClearCurrentRegion();
    return document;
}

}  // namespace

bool ORVENA_DOCUMENT::GetOrvenaDocumentRecord(int16_t document) {
    const ORVENA_DOCUMENT* record = find(document);
    *this = record ? *record : ORVENA_DOCUMENT();
    return record;
}

void ORVENA_DOCUMENT::SaveOrvenaDocumentRecord(int16_t document) const {
    if (ORVENA_DOCUMENT* record = find(document)) *record = *this;
}

int16_t NewOrvenaDocument() {
    if (open_documents.size() > INT16_MAX) return 0;
    leave_current();
    const auto document = static_cast<int16_t>(open_documents.size());
    open_documents.emplace_back(std::in_place);
    DeleteStore(document);
    CurrOrvenaDocClass::CurrentOrvenaDocument = document;
    ResetGlobals();
    return document;
}

int16_t ActivateOrvenaDocument(int16_t document) {
    if (document == CurrOrvenaDocClass::CurrentOrvenaDocument) return document;
    const int16_t before = leave_current();
    if (const ORVENA_DOCUMENT* record = find(document)) {
        CurrOrvenaDocClass::CurrentOrvenaDocument = document;
        if (KCPartDefinition::Exist(static_cast<uint16_t>(record->savedPart)))
            CurrOrvenaDocClass::CurrentOrvenaPart = record->savedPart;
        SetCurrentRegion(record->savedRegion, record->savedRegionPart);
        {
            const StCurrentDocument keeper(keeper_of_options(document));
            UnpackGlobals();
        }
    } else if (document != 0) {
        return kNotOpen;
    }
    return before;
}

StReadingDocument::StReadingDocument()
    : before_(std::exchange(being_read, CurrOrvenaDocClass::CurrentOrvenaDocument)) {}
StReadingDocument::~StReadingDocument() {
    being_read = before_;
    DeleteStore(kWaitingOptions);
}

void CloseOrvenaDocument(int16_t document) {
    if (!find(document)) return;
    DeleteStore(document);
    open_documents[static_cast<size_t>(document)].reset();
    if (document == CurrOrvenaDocClass::CurrentOrvenaDocument) CurrOrvenaDocClass::CurrentOrvenaDocument = 0;
}

int16_t GetNextOrvenaDocument(int16_t document) {
    if (document < 0) return 0;
    for (int next = document + 1; next < static_cast<int>(open_documents.size()); ++next)
        if (find(static_cast<int16_t>(next))) return static_cast<int16_t>(next);
    return 0;
}

int16_t FindOrvenaDocument(const ORVENAFILE& file, int16_t except) {
    int16_t document = 0;
    while ((document = GetNextOrvenaDocument(document)))
        if (document != except && ORVENAFILE::CompareOrvenaFile(find(document)->file, file)) break;
    return document;
}

EDIRTYFLAG GetOrvenaDocumentDirtyFlag(int16_t document) {
    const eDocRec* store = FindStore(document);
    return store ? store->dirty : kDocumentClean;
}

void SetOrvenaDocumentDirtyFlag(int16_t document, EDIRTYFLAG flag) {
    if (!find(document)) return;
    const StCurrentDocument changed(document);
    SetCurrentOrvenaDocumentDirtyFlag(flag);
}

int CountDirtyDocuments() {
    int count = 0;
    for (int16_t document = 0; (document = GetNextOrvenaDocument(document));)
        count += GetOrvenaDocumentDirtyFlag(document) != kDocumentClean;
    return count;
}

std::string GetCurrentOrvenaDocumentName() {
    const ORVENA_DOCUMENT* record = find(CurrOrvenaDocClass::CurrentOrvenaDocument);
    return record ? record->file.CopyFileName() : std::string();
}
