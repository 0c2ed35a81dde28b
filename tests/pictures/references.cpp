#include <gmock/gmock.h>

#include "engine/files/references/xfile.h"
#include "engine/store/open_documents.h"
#include "engine/store/tables/arrays.h"
#include "engine/store/tables/others.h"
#include "platform/files/file_dialogs.h"
#include "platform/windows/alerts.h"
#include "support/program.h"
#include "support/records.h"

namespace {

namespace fs = std::filesystem;

constexpr FileReferenceTags kTags = kFileReferenceTags[kGraphicFiles];
const std::string kEps = "%!PS-Adobe-3.0 EPSF-3.0\r%%%BoundingBox: 0 0 10 10\r%%Title: never ends";

class FileReferences : public testing::Test {
protected:
    FileReferences() {
        fs::create_directories(art_), fs::create_directories(scores_);
        platform::replace_file(picture_, kEps);
        ORVENA_DOCUMENT record(document_);
        record.file.SetFSSpec(scores_ / "waltz.tqs");
        record.SaveOrvenaDocumentRecord(document_);
        platform::replace_file_dialogs([this](const platform::FileQuestion&) { return answer_; });
    }
    ~FileReferences() override {
        platform::replace_file_dialogs({});
        CloseOrvenaDocument(document_);
    }

    std::unique_ptr<XFile> choose(bool embed) {
        answer_ = {.files = {picture_}, .checked = !embed};
        return XFile::CreateXFileFromOpenDialog(XFile::kOpenPictureDialog, true, true, kGraphicFiles);
    }
    static std::unique_ptr<XFile> reopened(const XFile& file) {
        return XFile::CreateXFileFromDescriptor(file.descriptor(), file.embedded(), kGraphicFiles);
    }
    static std::string bytes_of(XFile& file) {
        if (!file.Open()) return "missing";
        std::string bytes(size_t(file.GetEOF()), 0);
        file.Read(file.GetEOF(), bytes.data());
        file.Close();
        return bytes;
    }

    const support::Program program_;
    const int16_t document_ = NewOrvenaDocument();
    const fs::path art_ = program_.home() / "art", scores_ = program_.home() / "scores";
    const fs::path picture_ = art_ / "表紙 1:2.eps";
    platform::FileAnswer answer_;
    const platform::AlertRecorder person_;
};

TEST_F(FileReferences, ALinkIsFoundWhereItWasOrBesideTheDocument) {
    const std::string empty = support::all_records();
    const auto link = choose(false);
    ASSERT_TRUE(link);
    EXPECT_EQ(reopened(*link)->GetFullPath(false, false), picture_);
    EXPECT_EQ(reopened(*link)->kind(), kEpsFile);

    // Another folder of that name, as on another machine.
    fs::rename(art_, program_.home() / "old");
    fs::create_directory(art_);
    platform::replace_file(picture_, kEps);
    EXPECT_EQ(bytes_of(*reopened(*link)), "missing");
    EXPECT_EQ(reopened(*link)->GetFullPath(false, false), picture_.filename());
    fs::rename(picture_, scores_ / picture_.filename());
    EXPECT_EQ(bytes_of(*reopened(*link)), kEps);

    link->DeleteRecord();
    EXPECT_EQ(support::all_records(), empty);
    EXPECT_FALSE(reopened(*link));
}

TEST_F(FileReferences, ANameFromADocumentNeverLeadsOutOfTheFolders) {
    platform::replace_file(scores_ / "é.eps", kEps);
    platform::replace_file(program_.home() / "secret.eps", kEps);
    fs::create_directory(scores_ / "folder.eps");
    const FILEDESC record{.path = 1};
    SaveOther(kTags.descriptor, 1, 0, &record);
    const OTHERBLOCK foreign_alias{{0xFFFF, 0x7FFF, 1, 2, 3, 4}};
    SaveOther(kTags.alias, 1, 0, &foreign_alias);
    const std::pair<std::string, bool> cases[] = {
        {"C:\\art\\\x8E.eps", true}, {"Disk:art:\x8E.eps", true},
        {"../secret.eps", false},    {(program_.home() / "secret.eps").string(), false},
        {"art/..", false},           {"folder.eps", false}};
    for (const auto& [name, found] : cases) {
        SaveStringToOthers(kTags.name, 1, 0, name);
        const auto file = XFile::CreateXFileFromDescriptor(1, 0, kGraphicFiles);
        EXPECT_EQ(file->Open(), found) << name;
    }
    XFile::CreateXFileFromDescriptor(1, 0, kGraphicFiles)->SaveRecord(true, false);
    OTHERBLOCK kept;
    LoadOther(kTags.alias, 1, 0, &kept);
    EXPECT_EQ(kept.words[5], 4);
}

TEST_F(FileReferences, ACopyOutlivesItsSourceAndIsLinkedOnlyOnceItIsSaved) {
    const auto chosen = choose(true);
    ASSERT_TRUE(chosen && chosen->embedded());
    fs::remove(picture_);
    const auto copy = reopened(*chosen);
    EXPECT_EQ(bytes_of(*copy), kEps);
    EXPECT_EQ(copy->GetName(), picture_.filename());

    answer_ = {};
    EXPECT_NE(copy->SetEmbedded(false), 0);
    answer_ = {.files = {art_ / "no such folder" / "out.eps"}};
    EXPECT_NE(copy->SetEmbedded(false), 0);
    answer_ = {.files = {art_ / "out.eps"}};
    EXPECT_EQ(copy->SetEmbedded(false), 0);
    EXPECT_EQ(bytes_of(*reopened(*copy)), kEps);
    fs::remove(art_ / "out.eps");
    EXPECT_EQ(copy->SetEmbedded(true), 0);
    EXPECT_EQ(person_.alerts.size(), 2u);
}

TEST_F(FileReferences, AreScannedAndReadInPieces) {
    const auto file = choose(false);
    ASSERT_TRUE(file->Open());
    EXPECT_FALSE(file->ScanFile("%%BoundingBox:", 9));
    EXPECT_EQ(file->ScanFile("%%BoundingBox:", 10), " 0 0 10 10");
    EXPECT_FALSE(file->ScanFile("%%Title:", 100));
    EXPECT_EQ(file->GetPos(), 49);

    const auto piece = XFile::CreateXSubFile(*file, 15, 4);
    char bytes[9] = {};
    ASSERT_TRUE(piece->Open());
    EXPECT_FALSE(piece->Read(8, bytes) || piece->SetPos(5) || piece->Write(1, bytes));
    EXPECT_STREQ(bytes, "EPSF");
    EXPECT_EQ(bytes_of(*XFile::CreateXSubFile(*file, int32_t(kEps.size()) - 4, INT32_MAX)), "ends");
    EXPECT_EQ(bytes_of(*XFile::CreateXSubFile(*file, -4, 4)), "missing");
}

}  // namespace
