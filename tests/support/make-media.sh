#!/usr/bin/env bash
# Makes one second of music in every format, and one picture in every format, into the given folder.
set -euo pipefail
folder=$1
mkdir -p "$folder"

music='aevalsrc=exprs=0.4*sin(2*PI*440*t)+0.2*sin(2*PI*660*t*t)|0.4*sin(2*PI*554*t):s=44100:d=1'
make() {
  local name=$1
  shift
  ffmpeg -nostdin -loglevel error -y -f lavfi -i "$music" -map_metadata -1 -fflags +bitexact "$@" "$folder/$name"
}

make music.wav -c:a pcm_s16le -bitexact &
make music.aiff -c:a pcm_s16be -bitexact &
make music.flac -c:a flac -bitexact &
make music.m4a -c:a aac -b:a 128k -bitexact &
make music.mp3 -c:a libmp3lame -b:a 128k -id3v2_version 0 -write_xing 0 &
make music-vbr.mp3 -c:a libmp3lame -q:a 4 -id3v2_version 0 &

picture='color=red:s=16x16,format=rgb24[l];color=blue:s=16x16,format=rgb24[r];[l][r]hstack'
pictures=()
for extension in jpg png gif bmp tif jp2 exr webp; do
  pictures+=("picture.$extension")
  ffmpeg -nostdin -loglevel error -y -f lavfi -i "$picture" -frames:v 1 -q:v 1 "$folder/picture.$extension" &
done
wait
for name in music.wav music.aiff music.flac music.m4a music.mp3 music-vbr.mp3 "${pictures[@]}"; do
  [ -s "$folder/$name" ]
done
