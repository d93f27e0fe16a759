#!/usr/bin/env bash
# Presses Space in the window that has the keyboard, and succeeds when its clock runs. The clock's picture tells: a
# driver that watched the page would also start what the browser holds up.
set -eu

eval "$(xdotool getactivewindow getwindowgeometry --shell)"
clock=(-window_id "$WINDOW" -grab_x 145 -grab_y $((HEIGHT - 68)) -video_size 150x34)
xdotool key space
# Ends with the tenth picture that differs from the one before.
timeout 60 ffmpeg -v error -f x11grab -framerate 5 "${clock[@]}" -i "$DISPLAY" \
  -vf mpdecimate -frames:v 10 -f framemd5 -y /dev/null || {
  echo 'Nothing plays: the clock stands still.' >&2
  exit 1
}
