/*
 * Compiles a regular expression in one pass into a program of byte instructions, together with a
 * map of the bytes a match can begin with. compile() calls takeNext() until the pattern ends or an
 * error is set; each step moves at forward and appends to code. The steps share last, the offset
 * of the atom that a repetition would change, and startsMatch, which holds while everything so far
 * can match nothing. Places in the program are kept as offsets, because code grows and has bytes
 * inserted, and finish() turns them into pointers.
 */
#include "runtime/regex/regcomp.hpp"
#include "runtime/regex/bracketlist.hpp"
#include "runtime/regex/weightset.hpp"

// What the largest step writes, but for a bracket's list.
constexpr size_t STEP_ROOM = 16;
// Counts and interval limits are stored in one byte and distances in two, which sets these bounds.
enum : int { LONGEST_STRING = 255, LONGEST_DISTANCE = 0xFFFF, OPEN_END = 255 };

RegexCompiler::RegexCompiler(const CollateObject& collate, regex_t& result, const char* pattern,
                             int flags)
    : collate(collate), result(result), pattern(reinterpret_cast<const uint8_t*>(pattern)),
      at(this->pattern), flags(flags)
{}

int RegexCompiler::compile()
{
    result.re_erroff = 0;
    if (!code.makeRoom(STEP_ROOM))
        return REG_ESPACE;
    result = {};
    result.re_cflags = flags;
    const WeightRange weights = weightsOf(collate);
    result.re_wmin = weights.smallest;
    result.re_wmax = weights.largest;

    while (*at && !error)
        takeNext();
    // A group is still open. fail() keeps an earlier error, so this one counts only if the pattern
    // was read to its end.
    if (current)
        fail(REG_EPAREN, at);
    if (!code.makeRoom(STEP_ROOM + STOPS_SIZE))
        fail(REG_ESPACE, at);
    if (!error)
        finish();
    return error;
}

void RegexCompiler::fail(int code, const uint8_t* place)
{
    // The first error wins, as checks that run after it may fail only because of it.
    if (error)
        return;
    error = code;
    result.re_erroff = place - pattern;
}

void RegexCompiler::finish()
{
    // If the whole pattern, or an earlier alternative of it, can match nothing, a match can begin
    // at any byte.
    if (startsMatch || groups[0].mayStayEmpty)
        allowEveryFirst();
    groups[0].start = 0;
    groups[0].end = code.size();
    code.put(RE_MATCHED);
    // The length includes RE_MATCHED but not the table of stops that is put behind it.
    result.re_len = code.size();
    putStops();
    result.re_nsub = flags & REG_NOSUB ? 0 : groupCount;

    // The program has its final size now, so pointers into it can be made.
    uint8_t* program = code.release();
    result.re_comp = program;
    for (int i = 0; i <= groupCount; ++i) {
        result.re_sub_start[i] = program + groups[i].start;
        result.re_sub_end[i] = program + groups[i].end;
    }
}

// A search passes quickly over all other bytes.
void RegexCompiler::putStops()
{
    // The terminating zero stops the search at the end of the text. A byte that is not ASCII stops
    // it too, whatever the map says.
    for (int byte = 0; byte < 256; ++byte)
        code.put(result.re_map[byte] || byte == '\0' || !isAscii(byte));
}

void RegexCompiler::takeNext()
{
    if (!code.makeRoom(STEP_ROOM))
        return fail(REG_ESPACE, at);
    // The escapes below may rely on a character behind the backslash, since the end of the pattern
    // is refused here.
    if (*at == '\\' && !at[1])
        return fail(REG_EESCAPE, at + 1);
    if (*at == '[')
        takeBracket();
    else if (*at == '.')
        takeAny();
    else if (flags & REG_EXTENDED)
        takeExtended();
    else
        takeBasic();
}

void RegexCompiler::takeBasic()
{
    if (*at == '\\') {
        ++at;
        // A star with nothing to repeat stands for itself, as in "*a" or "\(*a\)". So does "^"
        // once there has been an atom, and "$" before the end of the pattern.
        takeBasicEscape();
    } else if (*at == '*' && last != NOTHING)
        takeRepetition(RE_REP_STAR);
    else if (*at == '^' && !hasAtom)
        takeLineStart();
    else if (*at == '$' && !at[1])
        takeLineEnd();
    else
        takeCharacter();
}

void RegexCompiler::takeBasicEscape()
{
    if (*at == '(')
        openGroup();
    else if (*at == ')')
        closeGroup();
    else if (*at == '{')
        takeBasicInterval();
    else if (*at >= '1' && *at <= '9')
        takeBackReference();
    else
        takeCharacter();
}

void RegexCompiler::takeExtended()
{
    switch (*at) {
    case '\\':
        ++at;
        return takeCharacter();
    case '(':
        return openGroup();
    case ')':
        return closeGroup();
    case '|':
        return isPlainBar() ? takeCharacter() : takeBar();
    case '^':
        return takeLineStart();
    case '$':
        return takeLineEnd();
    case '{':
        return takeExtendedInterval();
    case '*':
        return takeRepetition(RE_REP_STAR);
    case '+':
        return takeRepetition(RE_REP_PLUS);
    case '?':
        return takeRepetition(RE_REP_OPT);
    default:
        takeCharacter();
    }
}

// In extended patterns nothing can match behind a "$".
bool RegexCompiler::isAfterLineEnd()
{
    // Each group has its own line end, so "(a$)b" passes while "a$b" fails. The error names the
    // place of the "$" and not that of what follows.
    const uint8_t* lineEnd = groups[current].lineEnd;
    if (lineEnd)
        fail(REG_EANCHOREOL, lineEnd);
    return lineEnd;
}

void RegexCompiler::allowFirst(uint8_t byte)
{
    if (startsMatch)
        result.re_map[byte] = 1;
}

void RegexCompiler::allowEveryFirst() { memset(result.re_map, 1, sizeof result.re_map); }

// The instruction's operands follow; what it can begin with has been allowed.
void RegexCompiler::addAtom(uint8_t opcode)
{
    // The caller has to use allowFirst() before this, as startsMatch is cleared here. lastStarted
    // keeps its value for repeat(): in "a*b" the star turns startsMatch on again, so "b" is
    // allowed as a first byte along with "a".
    last = code.size();
    lastStarted = startsMatch;
    startsMatch = false;
    hasAtom = true;
    code.put(opcode);
}

void RegexCompiler::takeCharacter()
{
    if (isAfterLineEnd())
        return;
    wchar_t character;
    int length = hasLongCharacters() ? readCharacter(&character, at) : 1;
    if (length < 0)
        return fail(REG_EMBCHAR, at);
    if (length == 1)
        addByte(*at);
    else
        addLongCharacter(at, length, character);
    at += length;
}

void RegexCompiler::addByte(uint8_t byte)
{
    const bool isPair = flags & REG_ICASE;
    const uint8_t pair[] = {byte, isPair ? otherCaseOfByte(byte) : byte};
    const int size = isPair ? 2 : 1;
    // This comes before joining or adding, while startsMatch still tells about the place in front
    // of this byte.
    allowFirst(pair[0]);
    allowFirst(pair[1]);
    if (isPair ? joinString(RE_CHAR_PAIR, RE_STRING_PAIRS, pair, size)
               : joinString(RE_CHAR, RE_STRING, pair, size))
        return;
    addAtom(isPair ? RE_CHAR_PAIR : RE_CHAR);
    code.putBytes(pair, size);
}

// Adds a character to the one or the string in front of it, if there is such.
bool RegexCompiler::joinString(Opcode single, Opcode string, const uint8_t* bytes, int size)
{
    if (last == NOTHING)
        return false;
    // For "ab", the single "a" becomes a string of length 1, and the lines below make it 2 and
    // append "b". A character with a repetition has other bits in its opcode, so nothing joins it.
    // A string of 255 is full, and a new atom begins.
    if (code[last] == single) {
        code.insert(last + 1, 1);
        code[last] = string;
        code[last + 1] = 1;
    } else if (code[last] != string || code[last + 1] == LONGEST_STRING)
        return false;
    ++code[last + 1];
    code.putBytes(bytes, size);
    // If a repetition splits off the character just added, there is another one in front of it, so
    // it cannot begin a match.
    lastStarted = false;
    return true;
}

void RegexCompiler::addLongCharacter(const uint8_t* bytes, int length, wchar_t character)
{
    uint8_t other[8];
    wchar_t otherCharacter = otherCase(character);
    bool isPair = flags & REG_ICASE && otherCharacter != character;
    // The pair instruction has one length for both cases. If the other case takes a different
    // number of bytes, the character is compiled as a list with itself as the only member, and the
    // list adds the other case.
    if (isPair && writeCharacter(other, otherCharacter) != length) {
        uint8_t list[MB_LEN_MAX + 1];
        memcpy(list, bytes, length);
        list[length] = ']';
        const uint8_t* start = list;
        return addList(start);
    }
    allowFirst(*bytes);
    if (isPair)
        allowFirst(*other);
    addAtom(isPair ? RE_MBCHAR_PAIR : RE_MBCHAR);
    code.put(length);
    code.putBytes(bytes, length);
    if (isPair)
        code.putBytes(other, length);
}

void RegexCompiler::takeAny()
{
    if (isAfterLineEnd())
        return;
    if (startsMatch)
        allowEveryFirst();
    addAtom(hasLongCharacters() ? RE_MBANY : flags & REG_NEWLINE ? RE_ANY_NOTNL : RE_ANY);
    ++at;
}

void RegexCompiler::takeBracket()
{
    if (isAfterLineEnd())
        return;
    ++at;
    // at is passed by reference, so it moves on with the reading and, after an error, shows the
    // place in the pattern.
    addList(at);
}

// Reads a list from behind its "[" on.
void RegexCompiler::addList(const uint8_t*& text)
{
    BracketList list(collate, flags);
    uint8_t members[WeightSet::WHOLE] = {};
    // The place reported is at and not text, because text may point to the small list made by
    // addLongCharacter().
    if (int failure = list.read(text, members))
        return fail(failure, at);
    if (!code.makeRoom(STEP_ROOM + sizeof(WeightSet)))
        return fail(REG_ESPACE, at);
    // The map has to be filled before addAtom() clears startsMatch.
    if (startsMatch)
        list.findFirstBytes(members, result.re_map);
    if (list.isOfBytes(members)) {
        addAtom(RE_BYTESET);
        code.putBytes(members, BYTESET_SIZE);
        return;
    }
    addAtom(RE_WEIGHTSET);
    // The set is built in place behind the opcode, in the room made above, and extend() then
    // counts only the bytes it really uses. Nothing may make the buffer grow in between, or the
    // reference would dangle.
    auto& weights = reinterpret_cast<WeightSet&>(code[code.size()]);
    weights.set(members);
    code.extend(weights.size());
}

// May match nothing, so that a match can begin with what follows.
void RegexCompiler::takeBackReference()
{
    int group = *at - '0';
    // A group that is still open has no end yet, so "\(a\1\)" is refused.
    if (group > groupCount || groups[group].end == NOTHING)
        return fail(REG_ESUBREG, at);
    // In "\(a*\)\1b" the group and the reference can both be empty, so "b" has to be allowed as a
    // first byte too. "a" was allowed when the group was read.
    bool mayStart = startsMatch;
    addAtom(!(flags & REG_ICASE)  ? RE_BACKREF
            : hasLongCharacters() ? RE_MBBACKREF_ICASE
                                  : RE_BACKREF_ICASE);
    code.put(group);
    startsMatch = mayStart;
    ++at;
}

void RegexCompiler::takeLineStart()
{
    if (isAfterLineEnd())
        return;
    // The anchor takes no byte of its own, and startsMatch stays as it is for what follows.
    allowEveryFirst();
    code.put(RE_BOL);
    // There is nothing to repeat now: in a basic pattern the star of "^*" is a plain character, in
    // an extended one it is an error. In a basic pattern hasAtom makes a second "^" plain as well.
    last = NOTHING;
    hasAtom = true;
    ++at;
}

void RegexCompiler::takeLineEnd()
{
    if (isAfterLineEnd())
        return;
    // The match may be empty at the end of the text or, with REG_NEWLINE, in front of a newline,
    // so a search has to stop there.
    allowFirst('\0');
    if (flags & REG_NEWLINE)
        allowFirst('\n');
    startsMatch = false;
    code.put(RE_EOL);
    last = NOTHING;
    if (flags & REG_EXTENDED)
        groups[current].lineEnd = at;
    ++at;
}

void RegexCompiler::openGroup()
{
    if (isAfterLineEnd())
        return;
    // Group 0 is the whole pattern, which leaves one less for the parentheses.
    if (groupCount == GROUPS - 1)
        return fail(REG_EPAREN, at);
    Group& group = groups[++groupCount];
    group.start = code.size();
    group.outer = current;
    // Each alternative of the group begins under the same condition as the group, so takeBar()
    // goes back to this value.
    group.startsMatch = startsMatch;
    current = groupCount;
    code.put(RE_GROUP_START, current);
    last = NOTHING;
    ++at;
}

void RegexCompiler::closeGroup()
{
    if (!current)
        return fail(REG_EPAREN, at);
    Group& group = groups[current];
    // The group can be empty if its last alternative can, which startsMatch tells, or if an
    // earlier one could, which takeBar() has noted.
    bool mayStayEmpty = startsMatch || group.mayStayEmpty;
    group.end = code.size();
    addAtom(RE_GROUP_END);
    code.put(current);
    // addAtom() has stored the state at the end of the group, but a repetition applies to all of
    // it. In "(a)*b" the state from the opening is what lets "b" begin a match.
    lastStarted = group.startsMatch;
    startsMatch = mayStayEmpty;
    current = group.outer;
    ++at;
}

// Where an alternative would be empty, the bar stands for itself.
bool RegexCompiler::isPlainBar() const
{
    // The test for the start of the pattern comes first, so that at[-1] exists. In "a||b" the
    // second bar has no atom in front of it and is plain; "^" and "$" leave last empty too, but
    // their alternative is not.
    return at == pattern || at[1] == ')' || !at[1] ||
           (last == NOTHING && at[-1] != '^' && at[-1] != '$');
}

void RegexCompiler::takeBar()
{
    Group& group = groups[current];
    // The first bar of a group shows that there are alternatives at all, so the first one gets its
    // header afterwards, behind the two bytes of RE_GROUP_START. The whole pattern has no such
    // instruction and begins at 0.
    if (group.alternative == NOTHING)
        startAlternatives(current ? group.start + 2 : 0);
    code.put(RE_ALT_END, current);
    // The distance runs from behind the header to the next header, high byte first. For "ab|c" it
    // covers the string opcode, its length 2, "a", "b", RE_ALT_END and the group number, which
    // makes 6.
    size_t distance = code.size() - (group.alternative + HEADER_SIZE);
    if (distance > LONGEST_DISTANCE)
        return fail(REG_ESPACE, at);
    code[group.alternative + 1] = distance >> 8;
    code[group.alternative + 2] = distance;
    group.alternative = code.size();
    // The distance stays zero until another bar fills it in, so zero marks the last alternative.
    code.put(RE_ALT, 0, 0);

    group.mayStayEmpty |= startsMatch;
    startsMatch = group.startsMatch;
    group.lineEnd = nullptr;
    last = NOTHING;
    ++at;
}

// Puts a header in front of what is now the first alternative; the groups in there move.
void RegexCompiler::startAlternatives(size_t body)
{
    code.insert(body, HEADER_SIZE);
    code[body] = RE_ALT;
    groups[current].alternative = body;
    // Groups that start behind the insertion are closed already, so their ends are valid and move
    // along. The current group starts in front of it and stays. Distances stored inside them are
    // relative and need no change.
    for (int i = 1; i <= groupCount; ++i)
        if (groups[i].start >= body) {
            groups[i].start += HEADER_SIZE;
            groups[i].end += HEADER_SIZE;
        }
}

void RegexCompiler::takeRepetition(Repetition repetition)
{
    // Only extended patterns get here with nothing to repeat, since takeBasic() takes such a star
    // as a character.
    if (last == NOTHING)
        return fail(REG_BADRPT, at);
    int present = code[last] & REPETITION_BITS;
    bool isWider = present == RE_REP_STAR || (present == RE_REP_OPT && repetition == RE_REP_PLUS);
    // repeat() looks only at the lower limit for these signs: 1 for "+", 0 for "*" and "?".
    if (!isWider)
        repeat(repetition, {repetition == RE_REP_PLUS, 0, nullptr});
    ++at;
}

void RegexCompiler::repeat(Repetition repetition, const Interval& interval)
{
    // The string must be split first, because the bits set below apply to the whole instruction at
    // last.
    splitString();
    if ((code[last] & REPETITION_BITS) == RE_REP_RANGE)
        code.remove(last + 1, 2);
    code[last] = (code[last] & ~REPETITION_BITS) | repetition;
    if (repetition == RE_REP_RANGE) {
        code.insert(last + 1, 2);
        // The second byte is the distance to the upper limit: {2,5} is stored as 2 and 3, and {2,}
        // as 2 and 253, which add up to OPEN_END.
        code[last + 1] = interval.least;
        code[last + 2] = interval.most - interval.least;
    }
    // The atom may be left out, so what follows can begin a match if the atom could.
    if (interval.least == 0)
        startsMatch |= lastStarted;
}

// A repetition applies to the last character only.
void RegexCompiler::splitString()
{
    bool isPlain = code[last] == RE_STRING;
    if (!isPlain && code[last] != RE_STRING_PAIRS)
        return;
    // In "abc*" the string keeps "ab" with length 2, and "c" gets an opcode of its own, inserted
    // in front of it. last moves there, so the repetition leaves the string alone. A pair takes
    // two bytes instead of one.
    --code[last + 1];
    last = code.size() - (isPlain ? 1 : 2);
    code.insert(last, 1);
    code[last] = isPlain ? RE_CHAR : RE_CHAR_PAIR;
}

static const uint8_t* readNumber(const uint8_t* text, int* number)
{
    constexpr int ENOUGH = 1000;
    // Long numbers level off instead of overflowing: "12345" goes through 1234 and ends as 1000.
    for (*number = 0; *text >= '0' && *text <= '9'; ++text)
        *number = *number < ENOUGH ? *number * 10 + *text - '0' : ENOUGH;
    return text;
}

// From behind the opening brace to where the closing one should be. False without a number.
bool RegexCompiler::readInterval(const uint8_t* text, Interval* interval) const
{
    interval->end = readNumber(text, &interval->least);
    // "{3}" gives 3 and 3, "{3,5}" gives 3 and 5, and "{3,}" gives 3 and OPEN_END. Without a digit
    // in front, as in "{,5}", there is no interval.
    interval->most = interval->least;
    if (interval->end == text)
        return false;
    if (*interval->end == ',') {
        const uint8_t* second = interval->end + 1;
        interval->end = readNumber(second, &interval->most);
        if (interval->end == second)
            interval->most = OPEN_END;
    }
    return true;
}

void RegexCompiler::takeBasicInterval()
{
    if (last == NOTHING) {
        --at; // the backslash stands for itself, and so will the brace
        return takeCharacter();
    }
    const uint8_t* number = at + 1;
    Interval interval;
    if (!readInterval(number, &interval))
        return fail(REG_BADBR, number);
    const uint8_t* end = interval.end;
    if (end[0] != '\\' || end[1] != '}')
        return fail(memchr(number, ',', end - number) ? REG_EBRACE : REG_BADBR, end);
    // end[2] can be read here, as the two bytes in front of it are known to be the closing brace
    // with its backslash.
    if (!interval.isSound() || end[2] == '*' || code[last] & REPETITION_BITS)
        return fail(REG_BADBR, number);
    repeat(RE_REP_RANGE, interval);
    at = end + 2;
}

void RegexCompiler::takeExtendedInterval()
{
    Interval interval;
    // A brace that begins no proper interval stands for itself, as in "a{x". This is tested before
    // last, so such a brace is allowed even where there is nothing to repeat.
    if (!readInterval(at + 1, &interval) || *interval.end != '}' || !interval.isSound())
        return takeCharacter();
    if (last == NOTHING)
        return fail(REG_BADBR, at);
    int present = code[last] & REPETITION_BITS;
    if (!present || present == RE_REP_RANGE)
        repeat(RE_REP_RANGE, interval);
    at = interval.end + 1;
}
