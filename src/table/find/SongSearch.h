#pragma once

#include <utility>
#include <vector>

#include "columns/VQTagLibTableColumn.h"
#include "find/TextMatcher.h"
#include "jobs/ProcessInterface.h"
#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// A cell by its column, wherever that stands.
struct SearchedCell {
    int row = -1;
    const VQTagLibTableColumn* column = nullptr;
    bool operator==(const SearchedCell&) const = default;
};

// Some rows of a table and some of its columns.
struct SearchedCells {
    Columns columns;
    int firstRow = 0, lastRow = -1; // with both ends
};

// One look through all songs of a table. The records only tell which song is which.
struct SongSearch {
    TextMatcher matcher;
    Columns columns; // a song is found by any of them
    Records records; // all of the table
    Records rows;    // those that are shown, in the same order
    SearchedCells counted;
    std::vector<std::pair<const VQTagLibRecord*, Song>> news; // what has changed since the last look
    bool wantsRecords = false;
};

struct SongMatches {
    int count = 0;             // in the counted cells
    bool areEditable = false;  // one of those at least
    std::vector<char> isFound; // by the records
    Records records;           // the same, if they are wanted
};

class SearchedColumns;

// The texts of songs, ready to be searched. The first look takes long; the next ones only read what is new.
// For one thread at a time.
class SearchedTexts {
  public:
    SongMatches find(SongSearch& search, VQProcessInterface& job); // takes its news

  private:
    struct Texts {
        const VQTagLibRecord* record = nullptr;
        Song song;
        std::string joined;                // those that are not empty
        std::vector<std::uint8_t> columns; // of each
        bool areJoined = false;
    };
    void join(Texts& texts, const SearchedColumns& columns) const;
    void arrangeLike(const Records& records);
    void takeNews(SongSearch& search);

    std::vector<Texts> m_texts; // by the records
    Columns m_columns;
    TextMatcher m_matcher; // that joined them
};

} // namespace lorimel
