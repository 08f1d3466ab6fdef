/*
 * Turns a picture file chosen by the user into a small square PNG. `readAvatarSource` refuses a
 * wrong extension, an oversized file or an empty one, then hands its bytes to `prepareAvatar`,
 * which decodes, crops and shrinks them. The decoder is passed in by the caller. Problems found
 * here are thrown as refusals whose Turkish text the user can act on.
 */
import { readFile, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { refusal } from '#shared/errors/zv-error.ts';
import { formatFileSize } from '#shared/text/display.ts';
import type { ShellImage } from '#shell/types.ts';

export const AVATAR_EXTENSIONS = ['png', 'jpg', 'jpeg', 'webp'];
const AVATAR_SOURCE_MAX_BYTES = 10 * 1024 * 1024;
export const AVATAR_SIZE_PX = 256;
const AVATAR_FALLBACK_SIZE_PX = 160;
export const AVATAR_MAX_PNG_BYTES = 200 * 1024;

export interface AvatarSource {
  extension: string;
  bytes: Uint8Array;
}

/** The desktop's decoder; null for what is no picture to it. */
type DecodeImage = (bytes: Uint8Array) => Promise<ShellImage | null>;

export interface PreparedAvatar {
  png: Uint8Array;
  size: number;
}

export async function readAvatarSource(path: string): Promise<AvatarSource> {
  const extension = extname(path).slice(1).toLowerCase();
  if (!AVATAR_EXTENSIONS.includes(extension))
    throw refusal('Profil resmi PNG, JPG veya WEBP biçiminde olmalıdır.');
  // The size is asked for before the file is read, so a huge file is turned away without being
  // loaded into memory.
  const { size } = await stat(path);
  if (size > AVATAR_SOURCE_MAX_BYTES)
    throw refusal(
      `Seçilen resim ${formatFileSize(size)}; profil resmi en çok ${formatFileSize(AVATAR_SOURCE_MAX_BYTES)} olabilir.`,
    );
  if (!size) throw refusal('Seçilen dosya boş; başka bir resim seçin.');
  return { extension, bytes: await readFile(path) };
}

/** The middle square of the picture as a small PNG. */
export async function prepareAvatar(source: AvatarSource, decodeImage: DecodeImage): Promise<PreparedAvatar> {
  const square = centredSquare(await decode(source, decodeImage));
  // Declared outside the loop because the refusal below quotes the length of the last, smallest
  // attempt.
  let png: Uint8Array = new Uint8Array();
  for (const size of [AVATAR_SIZE_PX, AVATAR_FALLBACK_SIZE_PX]) {
    png = await square.resize({ width: size, height: size }).toPng();
    if (png.length <= AVATAR_MAX_PNG_BYTES) return { png, size };
  }
  throw refusal(
    `Resim küçültüldükten sonra da ${formatFileSize(png.length)} kaldı; profil resmi en çok ${formatFileSize(AVATAR_MAX_PNG_BYTES)} olabilir. Daha sade bir resim seçin.`,
  );
}

async function decode({ extension, bytes }: AvatarSource, decodeImage: DecodeImage): Promise<ShellImage> {
  const image = await decodeImage(bytes);
  // A decoded image without width or height counts as unreadable too; it would give a crop of side
  // 0.
  if (image?.width && image.height) return image;
  const unreadable = 'Seçilen dosya resim olarak okunamadı.';
  throw refusal(
    extension === 'webp'
      ? `${unreadable} Bu bilgisayarda WEBP çözücüsü yoksa resmi PNG veya JPG olarak kaydedip yeniden seçin.`
      : unreadable,
  );
}

function centredSquare(image: ShellImage): ShellImage {
  const { width, height } = image;
  const side = Math.min(width, height);
  if (width === height) return image;
  // A 640x400 picture has side 400, so x is (640 - 400) / 2 = 120 and y is 0; rounding down keeps
  // odd differences on whole pixels.
  const x = Math.floor((width - side) / 2);
  const y = Math.floor((height - side) / 2);
  return image.crop({ x, y, width: side, height: side });
}
