/**
 * Moves a position by an offset in metres. `north` and `east` hold that offset, computed from the
 * degrees east of 105 and north of 35, and the ellipsoid's radii at the latitude turn it into
 * degrees.
 */
const majorAxis = 6378245
const eccentricity = 0.006693421622965943
const { PI, sin, cos, sqrt, abs } = Math

const waves = (x: number) => 20 * sin(6 * x * PI) + 20 * sin(2 * x * PI)

/** Converts WGS-84 to GCJ-02, the datum of the street maps. Leaves positions outside China unchanged. */
export function transform(lng: number, lat: number): [number, number] {
  if (lng < 72.004 || lng > 137.8347 || lat < 0.8293 || lat > 55.8271) return [lng, lat]
  const x = lng - 105
  const y = lat - 35
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * sqrt(abs(x)) +
    ((waves(x) +
      (20 * sin(y * PI) + 40 * sin((y * PI) / 3)) +
      (160 * sin((y * PI) / 12) + 320 * sin((y * PI) / 30))) *
      2) /
      3
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * sqrt(abs(x)) +
    ((waves(x) +
      (20 * sin(x * PI) + 40 * sin((x * PI) / 3)) +
      (150 * sin((x * PI) / 12) + 300 * sin((x * PI) / 30))) *
      2) /
      3
  const radians = (lat / 180) * PI
  const magic = 1 - eccentricity * sin(radians) ** 2
  // An arc of s metres on radius r spans s * 180 / (r * PI) degrees. `cos(radians)` shrinks the
  // circle of latitude towards the poles.
  return [
    lng + (east * 180) / ((majorAxis / sqrt(magic)) * cos(radians) * PI),
    lat + (north * 180) / (((majorAxis * (1 - eccentricity)) / (magic * sqrt(magic))) * PI),
  ]
}
