#include "platform/windows/menu_letters.h"

#include <map>
#include <set>

namespace platform {

namespace {

// How well a character serves as the key of its text, the best first.
enum Fitness { kWordOfItsOwn, kFirstOfText, kFirstOfWord, kWithinWord, kUnfit };

// 0 for what is no letter or digit of ASCII.
char key_of(char c) {
    if (c >= 'a' && c <= 'z') return char(c - 'a' + 'A');
    return (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ? c : char(0);
}

Fitness fitness(const std::string& text, size_t at) {
    if (!key_of(text[at])) return kUnfit;
    if (at > 0 && text[at - 1] != ' ') return kWithinWord;
    if (at + 1 == text.size() || text[at + 1] == ' ' || text[at + 1] == ':') return kWordOfItsOwn;
    return at == 0 ? kFirstOfText : kFirstOfWord;
}

class Keys {
public:
    explicit Keys(const std::vector<std::string>& texts) : texts_(texts), places_(texts.size(), kNone) {
        for (const Fitness wanted : {kWordOfItsOwn, kFirstOfText, kFirstOfWord, kWithinWord})
            for (size_t n = 0; n < texts.size(); ++n)
                if (places_[n] == kNone) take_free(n, wanted);
        for (size_t n = 0; n < texts.size(); ++n)
            if (std::set<char> tried; places_[n] == kNone) take_from_another(n, tried);
    }

    size_t place_in(size_t n) const { return places_[n]; }

private:
    static constexpr size_t kNone = std::string::npos;

    bool take(size_t n, size_t at) {
        owners_[key_of(texts_[n][at])] = n;
        places_[n] = at;
        return true;
    }

    bool take_free(size_t n, Fitness at_least) {
        for (size_t at = 0; at < texts_[n].size(); ++at)
            if (fitness(texts_[n], at) <= at_least && !owners_.contains(key_of(texts_[n][at])))
                return take(n, at);
        return false;
    }

    // From one that can do with a different key.
    bool take_from_another(size_t n, std::set<char>& tried) {
        for (size_t at = 0; at < texts_[n].size(); ++at) {
            const char key = key_of(texts_[n][at]);
            if (!key || !tried.insert(key).second) continue;
            const size_t owner = owners_.at(key);
            if (take_free(owner, kWithinWord) || take_from_another(owner, tried)) return take(n, at);
        }
        return false;
    }

    const std::vector<std::string>& texts_;
    std::vector<size_t> places_;
    std::map<char, size_t> owners_;
};

}  // namespace

std::vector<std::string> with_letters(const std::vector<std::string>& texts) {
    const Keys keys(texts);
    std::vector<std::string> marked(texts.size());
    for (size_t n = 0; n < texts.size(); ++n)
        for (size_t at = 0; at < texts[n].size(); ++at) {
            if (at == keys.place_in(n) || texts[n][at] == '&') marked[n] += '&';
            marked[n] += texts[n][at];
        }
    return marked;
}

}  // namespace platform
