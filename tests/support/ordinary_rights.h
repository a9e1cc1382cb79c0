// Takes from this process what root alone may do: write to write-protected files.
#pragma once

void KeepOrdinaryRights();
