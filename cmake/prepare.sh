# What ./run and ./test have in common: packages and the build. Sourced by both, from the project's folder.

say() { printf '\n== %s\n' "$*"; }

fail() {
    printf '\n%s\n' "$@" >&2
    exit 1
}

# Runs a command quietly; shows what it printed only when it fails.
quietly() {
    local log
    log=$(mktemp)
    if "$@" >"$log" 2>&1; then
        rm -f "$log"
    else
        tail -n 40 "$log" >&2
        rm -f "$log"
        return 1
    fi
}

# missing_packages LIST...: the packages in these files that are not installed; of "one|another" either will do.
missing_packages() {
    local installed wish package
    installed=" $(dpkg-query -W -f '${db:Status-Status}:${Package} ')"
    for wish in $(sed 's/#.*//' "$@"); do
        for package in ${wish//|/ }; do
            [[ $installed == *" installed:$package "* ]] && continue 2
        done
        echo "${wish%%|*}"
    done
}

# install_packages LIST...
install_packages() {
    local missing as_root=()
    command -v dpkg-query >/dev/null || fail "This needs Debian 12 (or a system with its packages and apt-get)."
    mapfile -t missing < <(missing_packages "$@")
    ((${#missing[@]})) || return 0
    if ((EUID != 0)); then
        command -v sudo >/dev/null ||
            fail "These packages are missing, and there is no sudo to install them with. As root, run:" \
                "  apt-get install ${missing[*]}"
        as_root=(sudo)
    fi
    say "Installing what is missing, which may take minutes: ${missing[*]}"
    quietly "${as_root[@]}" apt-get update -qq ||
        fail "The package lists could not be read. Is the network up? 'apt-get update' tells more."
    quietly "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y --no-install-recommends "${missing[@]}" ||
        fail "Not all packages could be installed; the lines above say why. Run the command again when that is mended."
    rm -f build/*/build.ninja # so that CMake finds the new libraries
}

# build PRESET [TARGET]
build() {
    if [ ! -e "build/$1/build.ninja" ]; then
        quietly cmake --preset "$1" ||
            fail "The build could not be set up; the lines above say why. 'rm -r build/$1' starts afresh."
    fi
    say "Building (build/$1)"
    NINJA_STATUS='[%f/%t %es] ' cmake --build --preset "$1" --target "${2:-all}" ||
        fail "The build failed; the first lines that say 'error' tell why."
}
