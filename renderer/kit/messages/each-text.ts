/** Draws each of some plain texts under a key of its own: the same sentence may stand there twice. */
export const eachText =
  <Drawn>(draw: (text: string, key: string) => Drawn) =>
  (text: string, index: number): Drawn =>
    draw(text, `${index} ${text}`);
