#include "engine/postscript/prologue.h"

#include <string_view>

namespace {

constexpr std::string_view kShortNames = R"(/TamsorDict 100 dict def
TamsorDict begin
/tmxPSvers (3.8.2) def
/bdf{bind def}bind def
/ldf{load def}bdf
/m/moveto ldf
/L/lineto ldf
/t/show ldf
/C/curveto ldf
/gs/gsave ldf
/gr/grestore ldf
/S/stroke ldf
/SS{currentpoint stroke moveto}bdf
/e/eofill ldf
/ff/findfont ldf
/rsf{scalefont [1 0 0 -1 0 0] makefont}bdf
/scf/scalefont ldf
/stf/setfont ldf
/ffntadj{div currentfont exch scalefont setfont}bdf
/max{2 copy gt {pop}{exch pop}ifelse}bdf
/min{2 copy lt {pop}{exch pop}ifelse}bdf
/elw{}bdf
/belw{}bdf
/initialize{}bdf
/notex{pop exch dup 3 -1 roll}bdf
/vadjstem{}bdf
/halflw{currentlinewidth 2 div}bdf
)";

// How wide a line comes out that is to be so wide.
constexpr std::string_view kAsWritten = "/adjlw{}bdf\n";
constexpr std::string_view kWholeDots =
    "/adjlw{0 dtransform abs round dup 0 ne{1 sub}if exch abs round dup 0 ne{1 sub}if exch idtransform pop "
    "abs}bdf\n";

constexpr std::string_view kDrawing = R"(/vml{exch halflw sub exch}bdf
/vmr{exch halflw add exch}bdf
/w{adjlw setlinewidth 0 setlinecap 0 setlinejoin}bdf
/vlstem{true notex vml m exch vml vadjstem L S}bdf
/vrstem{true notex vmr m exch vmr vadjstem L S}bdf
/beam{{3 -1 roll adjlw 3 -1 roll exch sub exch}{3 -1 roll pop}ifelse
 6 2 roll{3 -1 roll pop}{3 -1 roll adjlw 3 -1 roll add exch}ifelse
 3 index 3 index m 3 index 3 index 6 index sub L 2 copy 6 index sub L L
 closepath fill pop pop pop}bdf
/flup{exch currentlinewidth adjlw sub exch m t}bdf
/fldn{m t}bdf
/fctm matrix def
/ldfctm{fctm currentmatrix aload pop}bdf
/svfctm{fctm astore pop}bdf
/rstfctm{fctm setmatrix}bdf
/epsBegin{/preEPSState save def
 0 setgray 0 setlinecap 1 setlinewidth 0 setlinejoin 10 setmiterlimit [] 0 setdash newpath
 /languagelevel where{pop languagelevel 1 gt{false setstrokeadjust false setoverprint}if}if
 translate scale rotate 3 index neg 3 index neg translate
 3 index 3 index m 1 index 3 index L 2 copy L 3 index 1 index L closepath clip newpath pop pop pop pop
 /dict_count countdictstack def /op_count count 1 sub def
 userdict begin/showpage{}def}bdf
/epsEnd{count op_count sub{pop}repeat countdictstack dict_count sub{end}repeat preEPSState restore}bdf
)";

// new base [code /name ...] getfont: a font like another one that the interpreter has, with these characters.
constexpr std::string_view kEncoding = R"(/getfont{exch findfont dup length dict begin
 {1 index/FID eq{pop pop}{def}ifelse}forall
 /Encoding 256 array def 0 1 255{Encoding exch/.notdef put}for
 aload length 2 idiv{Encoding 3 1 roll put}repeat
 currentdict end definefont pop}bdf
end
)";

}  // namespace

std::string KCPostScriptPrologue::GetPrologueString() const {
    std::string text(kShortNames);
    text += type_ == kPrinterWholeDots ? kWholeDots : kAsWritten;
    text += kDrawing;
    text += kEncoding;
    return text;
}
