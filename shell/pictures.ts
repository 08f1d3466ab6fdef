import type { ShellImage, Size } from './types.ts';
import type { Area } from './window/messages.ts';
import type { Page } from './window/page.ts';

/** A picture is cut and scaled only when it is written; until then it is the source and what to take of it. */
function pictureOf(page: Page, source: string, part: Area, size: Size): ShellImage {
  const write = async (type: string, quality?: number) =>
    Buffer.from(
      await page.callShell<string>('shellDrawPicture', source, part, size, type, quality),
      'base64',
    );
  const across = part.width / size.width;
  const down = part.height / size.height;
  return {
    ...size,
    crop: ({ x, y, width, height }) =>
      pictureOf(
        page,
        source,
        { x: part.x + x * across, y: part.y + y * down, width: width * across, height: height * down },
        { width, height },
      ),
    resize: (wanted) => pictureOf(page, source, part, { width: wanted.width, height: wanted.height }),
    toPng: () => write('image/png'),
    toJpeg: (quality) => write('image/jpeg', quality / 100),
  };
}

/** Reads a picture with the engine of the main window. */
export async function decodePicture(page: Page, bytes: Uint8Array): Promise<ShellImage | null> {
  const source = Buffer.from(bytes).toString('base64');
  const size = await page.callShell<Size | null>('shellPictureSize', source);
  return size && pictureOf(page, source, { x: 0, y: 0, ...size }, size);
}
