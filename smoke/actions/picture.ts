import type { ShellPage } from '#shell/types.ts';

export interface Picture {
  jpeg: Buffer;
  width: number;
  height: number;
}

// Runs in the page: it crosses to it as text.
async function convertInPage(png: string) {
  const bytes = Uint8Array.from(atob(png), (char) => char.charCodeAt(0));
  const picture = await createImageBitmap(new Blob([bytes]));
  const { width, height } = picture;
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
  let text = '';
  for (const byte of new Uint8Array(await jpeg.arrayBuffer())) text += String.fromCharCode(byte);
  return { jpeg: btoa(text), width, height };
}

/** A picture as cameras and scanners save it; the browser converts it. */
export async function toJpeg(page: ShellPage, png: Uint8Array): Promise<Picture> {
  const script = `(${convertInPage})(${JSON.stringify(Buffer.from(png).toString('base64'))})`;
  const { jpeg, ...size } = await page.run<Omit<Picture, 'jpeg'> & { jpeg: string }>(script);
  return { jpeg: Buffer.from(jpeg, 'base64'), ...size };
}
