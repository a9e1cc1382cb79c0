// Handing an e-mail to the user's own mail program.
#pragma once

#include "exchange/mail.h"

#include <functional>

// An NqException when the computer has no mail program to which HandMailToProgram could give a mail.
void CheckMailProgram();

// Opens the mail in the user's mail program, ready to be sent; we don't learn whether the user sends it. The
// mail may lack a recipient. The program gets copies of the attached files, which stay for a week. If it may
// not read them there, they go to the user's downloads, and he is told. An NqException when that fails. On a
// busy machine it may fail later: then the user is told, and so is the caller.
void HandMailToProgram(const TMail& mail, const std::function<void()>& onLateFailure = {});
