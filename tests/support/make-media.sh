#!/usr/bin/env bash
# Makes one second of music in every format, and one picture in every format, into the given folder.
set -euo pipefail
folder=$1
mkdir -p "$folder"

music='aevalsrc=exprs=0.4*sin(2*PI*440*t)+0.2*sin(2*PI*660*t*t)|0.4*sin(2*PI*554*t):s=44100:d=1'
attacks='aevalsrc=exprs=0.2*sin(2*PI*440*t)+(random(0)-0.5)*exp(-40*mod(t\,0.2))|0.3*sin(2*PI*3000*t)*exp(-20*mod(t\,0.3)):s=44100:d=1'
make() {
  local name=$1
  shift
  ffmpeg -nostdin -loglevel error -y -f lavfi -i "${sound:-$music}" -map_metadata -1 -fflags +bitexact "$@" "$folder/$name"
}

make music.wav -c:a pcm_s16le -bitexact &
make music.aiff -c:a pcm_s16be -bitexact &
make music.flac -c:a flac -bitexact &
make music.m4a -c:a aac -b:a 128k -bitexact &
make music.mp3 -c:a libmp3lame -b:a 128k -id3v2_version 0 -write_xing 0 &
make music-vbr.mp3 -c:a libmp3lame -q:a 4 -id3v2_version 0 &

# For the decoders.
for rate in 44100 22050 11025; do
  sound=$attacks make attacks-$rate.mp3 -ar $rate -c:a libmp3lame -b:a 64k -id3v2_version 0 -write_xing 0 &
done
sound=$attacks make attacks-mono.mp3 -ac 1 -c:a libmp3lame -b:a 64k -id3v2_version 0 -write_xing 0 &
make adpcm.wav -ac 1 -c:a adpcm_ima_wav -bitexact &
make lossless.m4a -c:a alac -sample_fmt s16p -bitexact &
make surround.flac -ac 6 -c:a flac -t 0.1 -bitexact &
make surround.m4a -ac 6 -c:a aac -bitexact &
make two-streams.mp4 -map 0 -map 0 -c:a aac -bitexact &
{
  make first.aac -c:a aac -bitexact
  make second.aac -c:a aac -ar 22050 -ac 1 -bitexact
  cat "$folder"/first.aac "$folder"/second.aac >"$folder/changing.aac"
} &
{
  song='aevalsrc=exprs=0.5*sin(2*PI*(220+110*mod(floor(3*t)*5\,7))*t)+0.3*sin(2*PI*(330+55*mod(floor(2*t)*3\,5))*t):s=11025:d=7'
  sound=$song make song.wav -c:a pcm_s16le -bitexact
  ffmpeg -nostdin -loglevel error -y -i "$folder/song.wav" "$folder/song.flac"
  ffmpeg -nostdin -loglevel error -y -i "$folder/song.wav" -f chromaprint -fp_format base64 "$folder/song.fingerprint"
} &

picture='color=red:s=16x16,format=rgb24[l];color=blue:s=16x16,format=rgb24[r];[l][r]hstack'
pictures=()
for extension in jpg png gif bmp tif jp2 exr webp; do
  pictures+=("picture.$extension")
  ffmpeg -nostdin -loglevel error -y -f lavfi -i "$picture" -frames:v 1 -q:v 1 "$folder/picture.$extension" &
done
pictures+=(large.tif) # decoded, it takes more memory than a song may
ffmpeg -nostdin -loglevel error -y -f lavfi -i 'color=red:s=8300x8200,format=rgba' -frames:v 1 \
  -compression_algo deflate "$folder/large.tif" &
wait
for name in music.wav music.aiff music.flac music.m4a music.mp3 music-vbr.mp3 \
  adpcm.wav lossless.m4a surround.flac two-streams.mp4 changing.aac song.wav song.flac song.fingerprint \
  attacks-{44100,22050,11025,mono}.mp3 "${pictures[@]}"; do
  [ -s "$folder/$name" ]
done
