#!/usr/bin/env bash
# The digest needs nothing but Python's own library.
command -v python3 >/dev/null || {
  echo "This automation needs python3 on the machine of the agent server." >&2
  exit 1
}
