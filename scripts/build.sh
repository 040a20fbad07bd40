# Shared by play, test and CI: installing and building. Meant to be sourced from the top folder.

install_missing() {
    local stamp=build/.installed missing
    if [[ $stamp -nt packages.txt ]]; then return; fi
    if ! command -v dpkg-query >/dev/null; then
        echo "This isn't Debian, so nothing is installed; packages.txt lists what the game needs." >&2
        return
    fi
    missing=$(comm -23 <(grep -v '^#' packages.txt | tr ' ' '\n' | sed '/^$/d' | sort -u) \
                       <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
    if [[ -n $missing ]]; then
        echo "Installing" $missing
        if ! install_packages $missing; then
            echo "Please let somebody who may install run this once, then start again:" >&2
            echo "sudo apt-get update; sudo apt-get install --no-install-recommends" $missing >&2
            exit 1
        fi
    fi
    mkdir -p build
    touch "$stamp"
}

install_packages() {
    local as_root=()
    if [[ $EUID -ne 0 ]]; then
        as_root=(sudo)
        if [[ ! -t 0 ]]; then as_root+=(-n); fi  # nobody is there to type the password
    fi
    "${as_root[@]}" apt-get update -qq || true  # some other program's source may be gone
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "$@" >/dev/null
}

# configure TYPE: sets $build to the build folder.
configure() {
    build=build
    if [[ $1 != Development ]]; then build=build/${1,,}; fi
    # A folder that was made by another compiler or copied from another checkout starts again.
    local compiler checkout
    compiler=$(clang++-19 --version)
    checkout=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$build/CMakeCache.txt" 2>/dev/null || true)
    if [[ -n $checkout ]] && ! { [[ $checkout -ef . && $compiler == "$(cat "$build/.compiler" 2>/dev/null)" ]]; }; then
        rm -rf "$build"/{CMakeCache.txt,CMakeFiles,build.ninja,.ninja_deps,.ninja_log}
    fi
    if [[ ! -f $build/build.ninja ]]; then
        mkdir -p "$build"
        flock "$build/.lock" cmake -S . -B "$build" -G Ninja -DCMAKE_BUILD_TYPE="$1" >/dev/null
        echo "$compiler" >"$build/.compiler"
    fi
}

# build TARGET…: after configure.
build() {
    if [[ -z ${CCACHE_DIR:-} && ! -w ${HOME:-} ]]; then export CCACHE_DIR=$PWD/build/ccache; fi
    python3 scripts/build.py "$build" "$@"
}
