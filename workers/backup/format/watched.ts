/** The same pieces, each shown to the observer as it passes. */
export async function* watched(
  pieces: AsyncIterable<Buffer>,
  observe: (piece: Buffer) => void,
): AsyncGenerator<Buffer> {
  for await (const piece of pieces) {
    observe(piece);
    yield piece;
  }
}
