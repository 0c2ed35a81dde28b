#include "app/setup/worksheets/worksheet_data.h"
#include "fuzz/reader.h"

namespace fuzz {

static void read_worksheet(Bytes input, unsigned) { ConvertXMLToWorksheetsData(input); }

static Inputs worksheets() {
    return {{"choice", "<question>Which?</question><type>M</type><answer0>F</answer0><answer1>D</answer1>"}};
}

const Readers kReaders{{"worksheets", read_worksheet, worksheets}};

}  // namespace fuzz
