// Handing an e-mail to the user's own mail program.
#pragma once

#include "exchange/mail.h"

// The program shows it, ready to be sent; whether the user then does so, nobody learns. It may lack a
// recipient. The program gets copies of the files, which stay for a week. An NqException when that fails.
void HandMailToProgram(const TMail& mail);
