/*
 * Makes running numbers ascend in one pass from the front, measuring each against its predecessor
 * and the first against 0.
 */
#include "database/records/running_numbers.h"

#include "foundation/system/errors.h"

#include <limits>

static int StepFor(size_t count)
{
    if (count < 1000)
        return 10;
    return count > 9999 ? 1 : 5;
}

void NumberBetween(std::vector<int>& numbers, int avoided)
{
    const int step = StepFor(numbers.size());
    if (numbers.size() == 1) {
        if (numbers[0] == missingRunningNumber || numbers[0] == -123)  // another mark for the same
            numbers[0] = step;
        return;
    }
    qint64 previous = 0;
    for (size_t i = 0; i < numbers.size(); ++i) {
        const bool isLast = i + 1 == numbers.size();
        const bool isTooSmall = numbers[i] <= previous;
        qint64 number = numbers[i];
        // With step 10, {10, 5, 20} becomes {10, 15, 20}. {10, 5, 11} has no room between, so it
        // becomes {10, 20, 30}.
        if (isTooSmall)
            number =
                !isLast && numbers[i + 1] - previous > 1 ? (numbers[i + 1] + previous) / 2 : previous + step;
        // The margin of one step keeps the addition below within int.
        if ((isTooSmall && isLast && number > 99999) || number > std::numeric_limits<int>::max() - step)
            throw NqException("Maximum Current Number encountered.");
        if (number == avoided)
            number += step;
        numbers[i] = int(number);
        previous = number;
    }
}
