#!/bin/sh
# compile.sh CHECKOUT COMPILER ARGUMENT…: runs the compiler through a cache that all checkouts share.
checkout=$1
shift
export GLIBC_TUNABLES=glibc.malloc.hugetlb=1 # the compiler runs a tenth faster on large pages

case " $* " in *" -emit-pch "*)
    # A precompiled header holds absolute paths, so it is never cached. The cache tells its users apart by the
    # headers that went into it, and reads this fixed checksum instead of its bytes.
    for argument; do
        if [ "$previous" = -o ]; then echo precompiled >"$argument.sum"; fi
        previous=$argument
    done
    exec "$@"
esac

# The cache makes all paths relative but this one.
for argument; do
    shift
    case $argument in "$PWD"/*/cmake_pch.hxx) argument=${argument#"$PWD"/} ;; esac
    set -- "$@" "$argument"
done
export CCACHE_BASEDIR="$checkout" CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_INODECACHE=1 CCACHE_PCH_EXTSUM=1
export CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
exec ccache "$@"
