#pragma once

#include <map>
#include <memory>

#include "engine/store/figures.h"
#include "engine/store/undo/undo_history.h"
#include "engine/utility/files/file_object.h"

// A file that goes with this object.
struct GraphicFile : std::enable_shared_from_this<GraphicFile> {
    explicit GraphicFile(const ORVENAFILE& like) : file(like) { file.ClearOrvenaFileName(); }
    ~GraphicFile() { file.DeleteOrvenaFile(); }
    GraphicFile(const GraphicFile&) = delete;
    GraphicFile& operator=(const GraphicFile&) = delete;

    ORVENAFILE file;
};

// The graphics of a document by number. Steps that made or removed one share its file with the document.
class GraphicPool {
public:
    using Files = std::map<uint16_t, std::shared_ptr<const GraphicFile>>;

    explicit GraphicPool(UndoTransactionList& history) : history_(history) {}

    const Files& files() const { return files_; }
    // Answers the new number, above all others; 0 when there is none left.
    uint16_t add(std::shared_ptr<const GraphicFile> file);
    void clear() { files_.clear(); }

    // Puts a graphic back, or takes it away; without logging.
    void restore(uint16_t number, RecordImage image);

    StoreFigures figures() const;

private:
    Files files_;
    UndoTransactionList& history_;
};
