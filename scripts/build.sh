# Shared by play, test and CI: installing and building. Meant to be sourced from the top folder.

install_missing() {
    local stamp=build/.installed missing
    if [[ $stamp -nt packages.txt ]]; then return; fi
    missing=$(comm -23 <(grep -v '^#' packages.txt | tr ' ' '\n' | sed '/^$/d' | sort -u) \
                       <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
    if [[ -n $missing ]]; then
        local as_root=()
        if [[ $EUID -ne 0 ]]; then
            if ! sudo -n true 2>/dev/null; then
                echo "Please run this once, then start again:  sudo apt-get install" $missing >&2
                exit 1
            fi
            as_root=(sudo)
        fi
        echo "Installing" $missing
        "${as_root[@]}" apt-get update -qq
        DEBIAN_FRONTEND=noninteractive "${as_root[@]}" apt-get install -y -qq --no-install-recommends $missing >/dev/null
    fi
    mkdir -p build
    touch "$stamp"
}

# configure TYPE: sets $build to the build folder.
configure() {
    build=build
    if [[ $1 != Development ]]; then build=build/${1,,}; fi
    # A folder that was made for another compiler or copied from another checkout starts again.
    local checkout
    checkout=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$build/CMakeCache.txt" 2>/dev/null || true)
    if [[ -n $checkout ]] && ! { [[ $checkout -ef . ]] && grep -qs clang "$build"/CMakeFiles/*/CMakeCXXCompiler.cmake; }; then
        rm -rf "$build"/{CMakeCache.txt,CMakeFiles,build.ninja,.ninja_deps,.ninja_log}
    fi
    if [[ ! -f $build/build.ninja ]]; then
        cmake -S . -B "$build" -G Ninja -DCMAKE_BUILD_TYPE="$1" >/dev/null
    fi
}

# build TARGET…: after configure.
build() {
    python3 scripts/build.py "$build" "$@"
}
