#!/bin/sh
# Stands for the setup of another program: notes what it was called with.
printf '%s\n' "$@" > "${TMPDIR:-/tmp}/orvane-demo-setup.txt"
