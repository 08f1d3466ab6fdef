/** The predictor of the PNG standard: whichever neighbour is nearest to left + up - upper left. */
export function paeth(left: number, up: number, upperLeft: number): number {
  const estimate = left + up - upperLeft;
  const toLeft = Math.abs(estimate - left);
  const toUp = Math.abs(estimate - up);
  const toUpperLeft = Math.abs(estimate - upperLeft);
  if (toLeft <= toUp && toLeft <= toUpperLeft) return left;
  return toUp <= toUpperLeft ? up : upperLeft;
}

type Predict = (left: number, up: number, upperLeft: number) => number;

/** By the number that stands before each row. */
const PREDICTORS: readonly Predict[] = [
  () => 0,
  (left) => left,
  (_, up) => up,
  (left, up) => (left + up) >> 1,
  paeth,
];

/** The pixels behind rows that were stored as differences; null for an unknown kind of row. */
export function unpredictPng(data: Uint8Array, rowBytes: number, pixelBytes: number): Uint8Array | null {
  const rows = Math.floor(data.length / (rowBytes + 1));
  const raster = new Uint8Array(rows * rowBytes);
  for (let row = 0; row < rows; row++) {
    const source = row * (rowBytes + 1);
    const predict = PREDICTORS[data[source] ?? -1];
    if (!predict) return null;
    const target = row * rowBytes;
    const above = target - rowBytes;
    for (let column = 0; column < rowBytes; column++) {
      const hasLeft = column >= pixelBytes;
      const left = hasLeft ? (raster[target + column - pixelBytes] ?? 0) : 0;
      const up = raster[above + column] ?? 0;
      const upperLeft = hasLeft ? (raster[above + column - pixelBytes] ?? 0) : 0;
      raster[target + column] = (data[source + 1 + column] ?? 0) + predict(left, up, upperLeft);
    }
  }
  return raster;
}
