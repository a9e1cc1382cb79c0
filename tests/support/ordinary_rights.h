// Takes from this process what root alone may do: read and write protected files.
#pragma once

void KeepOrdinaryRights();
