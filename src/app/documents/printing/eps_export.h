#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/postscript/output_file.h"
#include "engine/records/rectangles.h"
#include "engine/utility/files/file_object.h"

// What is exported, and where it goes.
struct EXP_GRAPHIC_SETTINGS {
    FolderSpec folder = {};
    std::string name = {};  // "%d" in it stands for the page's number; empty: the person is asked
    uint16_t list = 0;      // the staves
    int16_t first_page = 1, last_page = 1;
    std::optional<ERECT> region = {};  // OVPU; else whole pages
};

// Writes pages as pictures, each into a file of its own.
class ExportGraphic {
public:
    explicit ExportGraphic(EXP_GRAPHIC_SETTINGS settings) : settings_(std::move(settings)) {}
    virtual ~ExportGraphic() = default;

    // False when the person cancelled or a page can't be written; then the person was told why, and the pages
    // before it are there.
    virtual bool Export();

protected:
    virtual int32_t save_dialog() const = 0;
    virtual std::error_code write_page(const ORVENAFILE& file, int16_t page) = 0;
    const EXP_GRAPHIC_SETTINGS& settings() const { return settings_; }

private:
    ORVENAFILE getOrvenaFile(int16_t page) const;

    EXP_GRAPHIC_SETTINGS settings_;
};

struct EXP_EPS_SETTINGS {
    uint16_t flags = kEPS;  // EPSFlag
    std::string recipient = {}, creation_date = {};
    bool embed_fonts = true;
};

// As EPS, after telling which of the document's fonts the machine lacks.
class ExportEPS : public ExportGraphic {
public:
    ExportEPS(EXP_GRAPHIC_SETTINGS settings, EXP_EPS_SETTINGS eps)
        : ExportGraphic(std::move(settings)), eps_(std::move(eps)) {}
    bool Export() override;

private:
    int32_t save_dialog() const override { return 111; }
    std::error_code write_page(const ORVENAFILE& file, int16_t page) override;

    EXP_EPS_SETTINGS eps_;
};
