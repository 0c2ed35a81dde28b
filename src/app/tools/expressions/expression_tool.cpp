#include "app/tools/tool.h"

namespace {

// Owns the expressions on the page, and lets nobody pick one.
class ExpressionTool : public TamsorTool {
public:
    ExpressionTool() : TamsorTool({.id = TTID_Expression}) {}
};

const RegisteredTool<ExpressionTool> registered_expression_tool;

}  // namespace
