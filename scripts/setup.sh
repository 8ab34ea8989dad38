# What the window needs of a Linux machine beside the .NET SDK: font look-up, the X11 client libraries and
# session management. Sourced by ./run, ./test and ./bench. Windows and macOS bring their own.

native_libraries="libfontconfig.so.1:libfontconfig1 libX11.so.6:libx11-6 libXext.so.6:libxext6 libXrandr.so.2:libxrandr2
libXi.so.6:libxi6 libXcursor.so.1:libxcursor1 libICE.so.6:libice6 libSM.so.6:libsm6"

install_packages() {
  if ! command -v apt-get >/dev/null; then
    echo "Missing: $*. Install these (Debian's names) with your system's package manager." >&2
    return 1
  fi
  local as_root=""
  [ "$(id -u)" = 0 ] || as_root=sudo
  echo "Installing $*" >&2
  $as_root apt-get update -qq && DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends "$@" >&2
}

ensure_native_libraries() {
  [ "$(uname)" = Linux ] || return 0
  local known missing="" pair
  known=$(/sbin/ldconfig -p 2>/dev/null || ldconfig -p)
  for pair in $native_libraries; do
    case "$known" in *"${pair%%:*}"*) ;; *) missing="$missing ${pair#*:}" ;; esac
  done
  [ -z "${missing// /}" ] || install_packages $missing
}

# The tests play the machine's Bluetooth on a bus of their own.
ensure_bus() {
  [ "$(uname)" != Linux ] || command -v dbus-daemon >/dev/null || install_packages dbus-daemon
}

# The tests read printed pages as other programs do, Chinese ones too.
ensure_page_readers() {
  [ "$(uname)" = Linux ] || return 0
  local missing=""
  command -v pdftotext >/dev/null || missing="poppler-utils"
  [ -n "$(find /usr/share/fonts* -name 'DroidSansFallback*' -print -quit)" ] || missing="$missing fonts-droid-fallback"
  [ -z "$missing" ] || install_packages $missing
}

# A build tells something only when it fails.
build() { quietly dotnet build "$@"; }

# The program as a diver gets it, in the folder $2: it is compiled ahead of time, which halves its start. Without the last
# line every generic type whose parts come from two libraries would still be compiled at each start, some 1,500 methods.
publish() {
  quietly dotnet publish "$1" -o "$2" -c Release --use-current-runtime --self-contained false -p:PublishReadyToRun=true \
    "-p:PublishReadyToRunCrossgen2ExtraArgs=--non-local-generics-module:*%3B--opt-cross-module:*"
}

quietly() {
  local output
  [ -d "${NUGET_PACKAGES:-$HOME/.nuget/packages}/avalonia" ] ||
    echo "Fetching some 400 MB of packages. This takes a minute or more, and only the first time." >&2
  output=$("$@" -v quiet --nologo 2>&1) || { echo "$output" >&2; return 1; }
}

# Runs a program that opens a window; without a display the window opens on a virtual screen.
run_with_screen() {
  if [ "$(uname)" = Linux ] && [ -z "${DISPLAY:-}${WAYLAND_DISPLAY:-}" ]; then
    command -v xvfb-run >/dev/null || install_packages xvfb xauth
    exec xvfb-run --auto-servernum --server-args="-screen 0 3840x2160x24" "$@"
  fi
  exec "$@"
}

# The cloud on this machine, unless one runs. It ends with this script.
start_local_cloud() {
  local said=artifacts/local-cloud.txt
  mkdir -p artifacts
  # In a process group of its own, since `dotnet run` leaves its program behind.
  set -m
  dotnet run scripts/local-cloud.cs </dev/null >"$said" 2>&1 &
  cloud=$!
  set +m
  trap 'kill -- "-$cloud" 2>/dev/null || true' EXIT
  until grep -q '^The cloud' "$said"; do
    kill -0 "$cloud" 2>/dev/null || { cat "$said" >&2; return 1; }
    sleep 0.2
  done
  cat "$said" >&2
}
