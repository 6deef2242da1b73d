/*
 * Searches a text by running the compiled program with backtracking. For each place where a match
 * can begin, follow runs instructions that move code and at forward, and leaves frames on the
 * stack for what must be undone or can be tried differently. At a dead end goBack unwinds these
 * frames until one offers another road. The first match ends the search unless alternatives are
 * still on the stack: then those are tried too, and the longest match is kept. Places that were
 * remembered as failed or matched cut roads short.
 */
#include "runtime/regex/regexsearch.hpp"
#include "runtime/regex/weightset.hpp"

// The program must not be null, since run reads it at once. The flags of compiling and searching
// are joined, so that later tests need to look at one value only.
RegexSearch::RegexSearch(const CollateObject& collate, const regex_t& expression, const char* text,
                         int flags, size_t wanted)
    : collate(collate), expression(expression),
      program(static_cast<const uint8_t*>(expression.re_comp)),
      text(reinterpret_cast<const uint8_t*>(text)), flags(flags | expression.re_cflags),
      wanted(wanted < GROUPS ? wanted : size_t{GROUPS})
{}

int RegexSearch::run()
{
    // Without REG_NEWLINE a line starts nowhere but at the beginning of the text, so one attempt
    // is enough.
    const bool isAnchored = *program == RE_BOL && !(flags & REG_NEWLINE);
    const uint8_t* const repeated = leadingRepetition();
    for (const uint8_t* start = text; (start = findStart(start)); start += characterLength(start)) {
        int result = canBegin(program, start) ? tryFrom(start) : REG_NOMATCH;
        if (result != REG_NOMATCH)
            return result;
        // With a*b and the text "aacab", the attempt at 0 has tried b behind each a up to 2. The
        // skip goes to 2, the loop steps over the c, and the next attempt at 3 matches. A
        // back-reference forbids this: \(a*\)b\1 fails at 0 of "aaba" but matches at 1, because
        // the group is shorter there.
        if (repeated && !groupsRead)
            start = skipAll(decode(repeated), start);
        // An empty match can begin at the end of the text, so that place has been tried before the
        // loop stops.
        if (isAnchored || !*start)
            break;
    }
    return REG_NOMATCH;
}

// What the program begins with when that is repeated without a limit. Where it has led to no match,
// it leads to none from any place up to its end.
const uint8_t* RegexSearch::leadingRepetition() const
{
    const uint8_t* first = program;
    // Goes into groups that are taken just once. A repeated group ends the walk at its start,
    // which carries no repetition bits, and so gives null.
    while (*first == RE_GROUP_START && !(*endOf(first[1]) & REPETITION_BITS))
        first += 2;
    const int repetition = *first & REPETITION_BITS;
    return repetition == RE_REP_STAR || repetition == RE_REP_PLUS ? first : nullptr;
}

const uint8_t* RegexSearch::skipAll(const Repeated& unit, const uint8_t* position)
{
    // This needs a unit that moves on with each step. A back-reference to an empty group would
    // not, but it sets groupsRead, and then run does not come here.
    while (const uint8_t* next = step(unit.opcode, unit.operands, position))
        position = next;
    return position;
}

const uint8_t* RegexSearch::findStart(const uint8_t* from) const
{
    const uint8_t* const stops = program + expression.re_len;
    for (;;) {
        auto isStop = [&](int place) { return stops[from[place]]; };
        // The end of the text is a stop, and the tests go from left to right, so no byte behind
        // the end is read.
        while (!isStop(0) && !isStop(1) && !isStop(2) && !isStop(3))
            from += 4;
        while (!isStop(0))
            ++from;
        // Asked before the end of the text is, because an empty match may begin there.
        if (expression.re_map[*from])
            return from;
        if (!*from)
            return nullptr;
        // Steps over the whole character, so that its later bytes are not taken for a beginning.
        from += characterLength(from);
    }
}

int RegexSearch::tryFrom(const uint8_t* start)
{
    code = program;
    at = start;
    groups[0].start = start;
    do {
        Outcome outcome = follow();
        if (failure())
            return failure();
        // At the end of the text no other road can lead to a longer match, and with no places
        // wanted the length does not matter.
        if (outcome == MATCH) {
            keepMatch();
            if (!*at || !wanted)
                return 0;
        }
        // A known match counts like a new one: the road that was there first has already kept its
        // end. Without alternatives left the first match stands, and shorter repetitions are not
        // tried.
        if (outcome != DEAD_END && !returnToAlternatives())
            return 0;
    } while (goBack());
    return failure() ? failure() : hasBest ? 0 : REG_NOMATCH;
}

int RegexSearch::failure() const
{
    if (!(isBroken | stack.hasLost()))
        return 0;
    return isBroken ? REG_BADPAT : REG_ESPACE;
}

void RegexSearch::keepMatch()
{
    // Only a longer match replaces the kept one, so among equals the earlier alternative wins.
    // With a|ab and the text "abc" the first match ends at 1 and the second, ending at 2, replaces
    // it.
    if (hasBest && best[0].end >= at)
        return;
    hasBest = true;
    groups[0].end = at;
    for (int i = 0; i < wanted; ++i)
        best[i] = {groups[i].start, groups[i].end};
}

regmatch_t RegexSearch::match(int group) const
{
    const auto& found = best[group];
    // The whole match is exempt because it may be empty and still have a place.
    if (group && found.start == found.end)
        return {-1, -1, {}};
    return {static_cast<regoff_t>(found.start - text), static_cast<regoff_t>(found.end - text), {}};
}

// Runs the program until the match is complete or a test fails.
RegexSearch::Outcome RegexSearch::follow()
{
    Outcome outcome = GOES_ON;
    // The choice ignores the repetition bits, so the end of a repeated group also reaches
    // endGroup, which reads them itself. Other repeated instructions go by way of the default case
    // to repeat.
    while (outcome == GOES_ON)
        switch (opcodeOf(*code)) {
        case RE_BOL:
            ++code;
            outcome = isLineStart() ? GOES_ON : DEAD_END;
            break;
        case RE_EOL:
            ++code;
            outcome = isLineEnd() ? GOES_ON : DEAD_END;
            break;
        case RE_GROUP_START:
            outcome = startGroup();
            break;
        case RE_GROUP_END:
            outcome = endGroup();
            break;
        case RE_ALT:
            outcome = startAlternatives();
            break;
        case RE_ALT_END:
            code = endOf(code[1]);
            break;
        case RE_MATCHED:
            outcome = MATCH;
            break;
        default:
            outcome = *code & REPETITION_BITS ? repeat() : followSingle();
        }
    return outcome;
}

RegexSearch::Outcome RegexSearch::followSingle()
{
    Opcode opcode = opcodeOf(*code);
    // These are no tests of the text. The mark makes failure() report REG_BADPAT, which ends the
    // whole search rather than this road alone.
    if (opcode == 0 || opcode > RE_STRING_PAIRS) {
        isBroken = true;
        return DEAD_END;
    }
    const uint8_t* next = step(opcode, code + 1, at);
    if (!next)
        return DEAD_END;
    at = next;
    code += 1 + operandSize(opcode, code + 1);
    return GOES_ON;
}

bool RegexSearch::isLineStart() const
{
    if (at == text && !(flags & REG_NOTBOL))
        return true;
    // The test against text keeps at[-1] from reading before the beginning.
    return flags & REG_NEWLINE && at > text && at[-1] == '\n';
}

bool RegexSearch::isLineEnd() const
{
    if (!*at && !(flags & REG_NOTEOL))
        return true;
    return flags & REG_NEWLINE && *at == '\n';
}

// Counts neither the opcode nor the two numbers of RE_REP_RANGE; decode adds those. Three
// characters in RE_STRING_PAIRS take 1 + 2 * 3 = 7 bytes.
size_t RegexSearch::operandSize(Opcode opcode, const uint8_t* operands) const
{
    switch (opcode) {
    case RE_CHAR:
    case RE_BACKREF:
    case RE_GROUP_END:
    case RE_BACKREF_ICASE:
    case RE_MBBACKREF_ICASE:
        return 1;
    case RE_CHAR_PAIR:
        return 2;
    case RE_BYTESET:
        return BYTESET_SIZE;
    case RE_WEIGHTSET:
        return WeightSet::at(operands).size();
    case RE_STRING:
    case RE_MBCHAR:
        return 1 + operands[0];
    case RE_STRING_PAIRS:
    case RE_MBCHAR_PAIR:
        return 1 + 2 * operands[0];
    default:
        return 0;
    }
}

// The text may end before the wanted bytes do.
static bool isSame(const uint8_t* position, const uint8_t* wanted, size_t size)
{
    // Stops at the first difference, so the zero that ends the text also ends the comparison. A
    // size of 0 is the same without a look at either side.
    while (size && *position == *wanted)
        --size, ++position, ++wanted;
    return !size;
}

// Where the text goes on behind what an instruction matches once, or null.
const uint8_t* RegexSearch::step(Opcode opcode, const uint8_t* operands, const uint8_t* position)
{
    const uint8_t byte = *position;
    switch (opcode) {
    case RE_CHAR:
        return byte == operands[0] ? position + 1 : nullptr;
    case RE_CHAR_PAIR:
        return byte == operands[0] || byte == operands[1] ? position + 1 : nullptr;
    case RE_BYTESET:
        return hasBit(operands, byte) ? position + 1 : nullptr;
    case RE_ANY:
        return byte ? position + 1 : nullptr;
    case RE_ANY_NOTNL:
        return byte && byte != '\n' ? position + 1 : nullptr;
    case RE_MBANY:
        return byte && (byte != '\n' || !(flags & REG_NEWLINE))
                   ? position + characterLength(position)
                   : nullptr;
    case RE_STRING:
    case RE_MBCHAR:
        return isSame(position, operands + 1, operands[0]) ? position + operands[0] : nullptr;
    case RE_STRING_PAIRS:
        // The two cases of each byte lie side by side: for i = 1 they are operands 3 and 4. A
        // difference returns before anything behind the end of the text is read.
        for (int i = 0; i < operands[0]; ++i)
            if (position[i] != operands[1 + 2 * i] && position[i] != operands[2 + 2 * i])
                return nullptr;
        return position + operands[0];
    // Here the two forms lie one after the other and are compared whole, since a mixture of their
    // bytes would be another character.
    case RE_MBCHAR_PAIR:
        return isSame(position, operands + 1, operands[0]) ||
                       isSame(position, operands + 1 + operands[0], operands[0])
                   ? position + operands[0]
                   : nullptr;
    case RE_WEIGHTSET:
        return stepWeight(operands, position);
    default:
        // Noted even if the comparison then fails, because that failure too depends on the group.
        // run and placeOf both rely on it.
        groupsRead |= 1 << operands[0];
        return stepAgain(opcode, groups[operands[0]], position);
    }
}

const uint8_t* RegexSearch::stepWeight(const uint8_t* set, const uint8_t* position) const
{
    int length;
    uint16_t weight = elementWeight(collate, position, &length);
    // Bits are counted from re_wmin, so the limits must be tested before the subtraction. The end
    // of the text is in no set.
    bool isIn = *position && weight >= expression.re_wmin && weight <= expression.re_wmax &&
                WeightSet::at(set).has(weight - expression.re_wmin);
    return isIn ? position + length : nullptr;
}

// What a group has matched, once more. A group that has matched nothing is there everywhere.
const uint8_t* RegexSearch::stepAgain(Opcode opcode, const GroupState& group,
                                      const uint8_t* position) const
{
    if (opcode == RE_BACKREF) {
        size_t size = group.end - group.start;
        return isSame(position, group.start, size) ? position + size : nullptr;
    }
    // Compares one character at a time in lower case: whole characters for RE_MBBACKREF_ICASE,
    // single bytes otherwise.
    for (const uint8_t* wanted = group.start; wanted < group.end;) {
        wchar_t one = *wanted, other = *position;
        if (opcode == RE_MBBACKREF_ICASE) {
            readCharacter(&one, wanted);
            readCharacter(&other, position);
        }
        if (!*position || towlower(one) != towlower(other))
            return nullptr;
        int length = opcode == RE_MBBACKREF_ICASE ? characterLength(position) : 1;
        wanted += length;
        position += length;
    }
    return position;
}

// False when the instruction is sure to fail there.
bool RegexSearch::canBegin(const uint8_t* instruction, const uint8_t* position) const
{
    // The repetition bits are left in, so a repeated instruction falls to the default: it might
    // match nothing, and its first byte proves nothing.
    switch (*instruction) {
    case RE_CHAR:
        return *position == instruction[1];
    case RE_STRING:
        // The second byte is looked at only when the first has matched and the string has one. The
        // text has not ended before it then.
        return *position == instruction[2] &&
               (instruction[1] == 1 || position[1] == instruction[3]);
    case RE_CHAR_PAIR:
        return *position == instruction[1] || *position == instruction[2];
    case RE_BYTESET:
        return hasBit(instruction + 1, *position);
    case RE_ALT:
        return findAlternative(instruction, position);
    case RE_GROUP_START:
        // A repeated group may be passed over, so what it begins with decides nothing.
        return *endOf(instruction[1]) & REPETITION_BITS || canBegin(instruction + 2, position);
    default:
        return true;
    }
}

static const uint8_t* nextAlternative(const uint8_t* header)
{
    // The distance counts from behind the header: bytes 1 and 4 make 260, so the next header lies
    // 263 bytes on. 0 marks the last alternative.
    int distance = header[1] << 8 | header[2];
    return distance ? header + HEADER_SIZE + distance : nullptr;
}

// The header of the first one from there on that can begin at a position.
const uint8_t* RegexSearch::findAlternative(const uint8_t* header, const uint8_t* position) const
{
    // Null is accepted, so the result of nextAlternative can be passed straight in. Nested
    // alternatives are looked into by way of canBegin.
    while (header && !canBegin(header + HEADER_SIZE, position))
        header = nextAlternative(header);
    return header;
}

RegexSearch::Outcome RegexSearch::startAlternatives()
{
    // This comes before the frame for the alternatives, so what it leaves on the stack is reached
    // only after they have all been tried.
    if (Outcome known = remember())
        return known;
    const uint8_t* const header = findAlternative(code, at);
    if (!header)
        return DEAD_END;
    // A frame is left only if a second alternative can begin here. For cat|dog at a "d" there is
    // none, and the search can end with the first match.
    if (const uint8_t* next = findAlternative(nextAlternative(header), at)) {
        SearchFrame& frame = stack.push(SearchFrame::ALTERNATIVES);
        frame.hasMatched = false;
        frame.instruction = next;
        frame.position = at;
    }
    code = header + HEADER_SIZE;
    return GOES_ON;
}

// The last one needs no way back, unless an earlier one has matched: then its result counts too.
bool RegexSearch::takeAlternative(SearchFrame& frame)
{
    const uint8_t* const header = frame.instruction;
    if (!header)
        return false;
    // Everything needed is taken from the frame before it may be popped.
    code = header + HEADER_SIZE;
    at = frame.position;
    frame.instruction = findAlternative(nextAlternative(header), at);
    if (!frame.instruction && !frame.hasMatched)
        stack.pop();
    return true;
}

RegexSearch::Repeated RegexSearch::decode(const uint8_t* instruction) const
{
    const Opcode opcode = opcodeOf(*instruction);
    const int repetition = *instruction & REPETITION_BITS;
    // With a range the two numbers stand before the operands. For a{2,5} the bytes are the opcode,
    // 2, 3 and a: at least 2, up to 3 more, operands at 3 and the next instruction at 4.
    const uint8_t* operands = instruction + 1 + (repetition == RE_REP_RANGE ? 2 : 0);
    Repeated unit = {opcode, operands, 0, WITHOUT_LIMIT, operands + operandSize(opcode, operands)};
    if (repetition == RE_REP_RANGE) {
        unit.least = instruction[1];
        unit.more = instruction[2];
    } else if (repetition == RE_REP_PLUS)
        unit.least = 1;
    else if (repetition == RE_REP_OPT)
        unit.more = 1;
    return unit;
}

RegexSearch::Outcome RegexSearch::startGroup()
{
    const int group = code[1];
    const uint8_t* const end = endOf(group);
    // Whether a group may be left out is written at its end, so that is read before the group is
    // entered.
    const bool isOptional = *end & REPETITION_BITS && decode(end).least == 0;
    if (isOptional) {
        if (Outcome known = remember())
            return known;
    }
    // The body is tried first. For an optional group the frame then leads on behind the group;
    // otherwise it just restores the old state.
    SearchFrame& frame = stack.push(isOptional ? SearchFrame::GO_ON : SearchFrame::UNDO);
    frame.group = group;
    frame.state = groups[group];
    frame.instruction = isOptional ? decode(end).next : nullptr;
    frame.position = at;

    groups[group].start = at;
    // The count starts anew each time the group is entered from outside, as when an outer group
    // repeats. repeatGroup jumps behind this instruction and so keeps it.
    groups[group].count = 0;
    code += 2;
    return GOES_ON;
}

// Iterations that match nothing serve only to fill up the least number.
RegexSearch::Outcome RegexSearch::endGroup()
{
    const Repeated end = decode(code);
    const int number = end.operands[0];
    GroupState& group = groups[number];
    const bool isRepeated = *code & REPETITION_BITS, isEmpty = group.start == at;
    // Prevents endless rounds: in \(a*\)* before a "b" the body matches nothing, and the way back
    // leads on behind the group.
    if (isRepeated && isEmpty && group.count >= end.least)
        return DEAD_END;

    SearchFrame& before = stack.push(SearchFrame::UNDO);
    before.group = number;
    before.state = group;
    group.end = at;
    // An empty iteration below the least number goes straight on, as the ones still owed could be
    // empty in the same way.
    if (isRepeated && !isEmpty) {
        // Without a limit only the least number is counted.
        group.count += group.count < end.least || end.more != WITHOUT_LIMIT;
        // For {2,5} this allows up to 2 + 3 = 5 iterations.
        if (group.count < end.least + end.more)
            return repeatGroup(number, end);
    }
    code = end.next;
    return GOES_ON;
}

RegexSearch::Outcome RegexSearch::repeatGroup(int number, const Repeated& end)
{
    if (Outcome known = remember())
        return known;
    GroupState& group = groups[number];
    const uint8_t* const body = startOf(number) + 2;
    const bool mayEnd = group.count >= end.least;
    // Saves a frame and a dead end when another iteration cannot even begin.
    if (!canBegin(body, at)) {
        code = end.next;
        return mayEnd ? GOES_ON : DEAD_END;
    }
    // Another iteration comes first; the frame ends the repetition here if that fails. It is
    // filled before start changes, so it restores the iteration just finished.
    if (mayEnd) {
        SearchFrame& frame = stack.push(SearchFrame::GO_ON);
        frame.group = number;
        frame.state = group;
        frame.instruction = end.next;
        frame.position = at;
    }
    group.start = at;
    code = body;
    return GOES_ON;
}

RegexSearch::Outcome RegexSearch::repeat()
{
    const Repeated unit = decode(code);
    // The least number can never be given back, so no frame is left for these.
    for (uint32_t i = 0; i < unit.least; ++i) {
        const uint8_t* next = step(unit.opcode, unit.operands, at);
        if (!next)
            return DEAD_END;
        at = next;
    }
    const uint8_t* stop = nullptr;
    if (isRemembering) {
        if (Outcome known = rememberUnits(unit, &stop))
            return known;
    }
    if (unit.more == 0 || !step(unit.opcode, unit.operands, at)) {
        code = unit.next;
        return GOES_ON;
    }
    takeUnits(unit, stop);
    // Without room for the frame the top may be another one. The dead end takes tryFrom to its
    // test of failure().
    if (stack.hasLost())
        return DEAD_END;
    // Going on for the first time works just like a later return: the frame supplies code and at.
    giveBack(stack.top());
    return GOES_ON;
}

template <class Test>
static const uint8_t* skipWhile(const uint8_t* position, uint32_t most, const Test& isIn)
{
    for (; most && isIn(*position); --most)
        ++position;
    return position;
}

// The end of a repetition from here on, or null when it does not go byte by byte.
const uint8_t* RegexSearch::skipBytes(const Repeated& unit) const
{
    const uint8_t* const operands = unit.operands;
    switch (unit.opcode) {
    case RE_CHAR:
        return skipWhile(at, unit.more, [=](uint8_t byte) { return byte == *operands; });
    case RE_BYTESET:
        return skipWhile(at, unit.more, [=](uint8_t byte) { return hasBit(operands, byte); });
    case RE_MBANY: {
        // Without REG_NEWLINE this is the zero that isPlain refuses anyway.
        const uint8_t stop = flags & REG_NEWLINE ? '\n' : '\0';
        auto isPlain = [=](uint8_t byte) { return byte && byte != stop && isAscii(byte); };
        const uint8_t* end = skipWhile(at, unit.more, isPlain);
        // A longer character at the end of the run needs frames with other unit sizes, so null
        // sends takeUnits through its loop. That also happens if the limit was reached just before
        // it, with the same result.
        return isAscii(*end) ? end : nullptr;
    }
    default:
        return nullptr;
    }
}

// Takes as many as there are, and leaves frames to go on from there and to give them back: one for
// each run of units of the same size.
void RegexSearch::takeUnits(const Repeated& unit, const uint8_t* stop)
{
    const uint8_t *floor = at, *top = at;
    uint32_t size = 0;
    // Reads top, floor and size as they are at the time of each call.
    auto leaveFrame = [&] {
        SearchFrame& frame = stack.push(SearchFrame::GIVE_BACK);
        frame.instruction = unit.next;
        frame.position = top;
        frame.floor = floor;
        frame.unit = size;
        spend(top - floor);
    };
    // With a stop the quick way is not taken, because it would run past it.
    if (const uint8_t* end = stop ? nullptr : skipBytes(unit)) {
        size = 1;
        top = end;
        return leaveFrame();
    }
    for (uint32_t left = unit.more; left && top != stop; --left) {
        const uint8_t* next = step(unit.opcode, unit.operands, top);
        // A back-reference to an empty group stands still and would use up the whole limit.
        if (!next || next == top)
            break;
        // Take two characters of 1 byte, two of 2 bytes and one of 1 byte. The frames cover the
        // ends 2 to 0, then 6 and 4, then 7 alone, so each end is offered once and the longest
        // first. The floor of a new run is behind its first unit, since the end before that
        // belongs to the previous frame.
        if (next - top != size) {
            if (size) {
                leaveFrame();
                floor = next;
            }
            size = next - top;
        }
        top = next;
    }
    leaveFrame();
}

void RegexSearch::giveBack(SearchFrame& frame)
{
    code = frame.instruction;
    at = frame.position;
    // Passes over ends where the rest cannot begin. For .*x and the text "axbb" it goes from 4
    // back to 1 and leaves 0 for the next time. The floor is taken untested; follow finds out.
    while (at != frame.floor && !canBegin(code, at))
        at -= frame.unit;
    spend(frame.position - at);
    // The frame must be the top one, as it is popped once its floor has been used.
    if (at == frame.floor)
        stack.pop();
    else
        frame.position = at - frame.unit;
}

// Undoes what led to a dead end and takes the next road, if there is one.
bool RegexSearch::goBack()
{
    spend(1);
    // Frames are undone from the newest to the oldest, so each group ends up in the state it had
    // when the chosen road branched off.
    while (!stack.isEmpty() && !failure()) {
        SearchFrame& frame = stack.top();
        switch (frame.kind) {
        case SearchFrame::UNDO:
            groups[frame.group] = frame.state;
            stack.pop();
            break;
        case SearchFrame::GO_ON:
            groups[frame.group] = frame.state;
            code = frame.instruction;
            at = frame.position;
            stack.pop();
            return true;
        case SearchFrame::GIVE_BACK:
            giveBack(frame);
            return true;
        case SearchFrame::ALTERNATIVES:
            if (takeAlternative(frame))
                return true;
            stack.pop();
            // If one of these alternatives has matched, the frames below need not be tried, up to
            // the next alternatives further out. Without any, the search from this start is over.
            if (frame.hasMatched && !returnToAlternatives())
                return false;
            break;
        case SearchFrame::REMEMBER:
            // Reached only when all that was tried above has failed. The groups are back in the
            // state they had there, which placeOf needs to name the same place.
            keepFailure(frame);
            stack.pop();
        }
    }
    return false;
}

// After a match: undoes what lies above the innermost alternatives, if there are any.
bool RegexSearch::returnToAlternatives()
{
    // Frames to give back are dropped here, since a shorter repetition is not wanted after a
    // match. The alternatives stay on the stack for goBack to continue with.
    for (; !stack.isEmpty(); stack.pop()) {
        SearchFrame& frame = stack.top();
        if (frame.kind == SearchFrame::ALTERNATIVES) {
            frame.hasMatched = true;
            return true;
        }
        // The groups must be restored on the way down, because placeOf reads them for the REMEMBER
        // frames below.
        if (frame.kind == SearchFrame::UNDO || frame.kind == SearchFrame::GO_ON)
            groups[frame.group] = frame.state;
        else if (frame.kind == SearchFrame::REMEMBER && isRemembering)
            memory.keep(placeOf(frame.instruction, frame.position), SearchMemory::MATCHED);
    }
    return false;
}
