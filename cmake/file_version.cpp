// The mark by which GetFileVersion finds the version of a program or library without running it.

namespace {
[[gnu::used]] const char fileVersion[] = "ORVANE FILE VERSION " ORVANE_FILE_VERSION;
}
