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

# build TYPE TARGET…: sets $build to the folder.
build() {
    local type=$1
    shift
    build=build
    if [[ $type != Development ]]; then build=build/${type,,}; fi
    if [[ ! -f $build/build.ninja ]]; then
        cmake -S . -B "$build" -G Ninja -DCMAKE_BUILD_TYPE="$type" >/dev/null
    fi
    local log=$build/build.log started=$SECONDS
    if ! ninja -C "$build" ${TORVEX_JOBS:+-j "$TORVEX_JOBS"} "$@" >"$log" 2>&1; then
        grep -E -A12 'FAILED|error:|Error' "$log" | head -n 80 >&2
        echo "The build failed; all of it is in $log" >&2
        exit 1
    fi
    if ((SECONDS - started > 3)); then echo "Built in $((SECONDS - started)) s" >&2; fi
}
