// Node for Windows as the program's own file: without the black console, and with the program's picture beside it.
import { createCanvas, loadImage } from '@napi-rs/canvas';

/** Where a Windows program's header says what it needs and where its signature lies. */
const HEADER_AT = 0x3c;
const SUBSYSTEM = 92;
const SIGNATURE = 168;
const WINDOWS = 2;

/** The change breaks the signature of Node's makers, so that goes too: a broken one is worse than none. */
export function withoutConsole(program: Buffer): Buffer {
  const header = program.readUInt32LE(HEADER_AT);
  if (
    program.toString('latin1', header, header + 4) !== 'PE\0\0' ||
    program.readUInt16LE(header + 24) !== 0x20b
  )
    throw new Error('node.exe beklenen biçimde değil.');
  const signature = program.readUInt32LE(header + SIGNATURE);
  const signed = signature > 0 && signature + program.readUInt32LE(header + SIGNATURE + 4) === program.length;
  const changed = Buffer.from(signed ? program.subarray(0, signature) : program);
  changed.writeUInt16LE(WINDOWS, header + SUBSYSTEM);
  if (signed) changed.fill(0, header + SIGNATURE, header + SIGNATURE + 8);
  return changed;
}

const NAME = 'Zevra';
/** Under these Windows lists a program; Node's makers wrote themselves there. */
const NAME_FIELDS = ['CompanyName', 'ProductName', 'FileDescription'];

const wide = (text: string) => Buffer.from(`${text}\0`, 'utf16le');

/** Each text of the version data keeps its room, so that nothing moves: a shorter one just ends earlier. */
export function namedZevra(program: Buffer): Buffer {
  const changed = Buffer.from(program);
  const versionData = changed.indexOf(wide('VS_VERSION_INFO'));
  for (const field of NAME_FIELDS) {
    const key = changed.indexOf(wide(field), Math.max(versionData, 0));
    // Before the field's name stand the length of it all, the text's in characters, and its kind; the text begins at a full four bytes.
    const start = key - 6;
    const text = start + Math.ceil((6 + wide(field).length) / 4) * 4;
    const end = start + changed.readUInt16LE(start);
    if (versionData < 0 || key < 0 || end - text < wide(NAME).length)
      throw new Error(`node.exe içinde ${field} beklenen yerde değil.`);
    changed.fill(0, text, end);
    wide(NAME).copy(changed, text);
    changed.writeUInt16LE(NAME.length + 1, start + 2);
  }
  return changed;
}

const ICON_SIZES = [16, 24, 32, 48, 64, 256];

/** A picture as Windows wants it for a program: one image for each size, behind a list of them. */
export async function windowsIcon(picture: Buffer): Promise<Buffer> {
  const images = await Promise.all(
    ICON_SIZES.map(async (size) => {
      const image = await loadImage(picture);
      const canvas = createCanvas(size, size);
      canvas.getContext('2d').drawImage(image, 0, 0, size, size);
      return canvas.encode('png');
    }),
  );
  const list = Buffer.alloc(6 + 16 * images.length);
  list.writeUInt16LE(1, 2);
  list.writeUInt16LE(images.length, 4);
  let offset = list.length;
  for (const [i, image] of images.entries()) {
    const entry = 6 + 16 * i;
    // A byte holds no 256: 0 stands for it.
    list.fill((ICON_SIZES[i] ?? 0) % 256, entry, entry + 2);
    list.writeUInt16LE(1, entry + 4);
    list.writeUInt16LE(32, entry + 6);
    list.writeUInt32LE(image.length, entry + 8);
    list.writeUInt32LE(offset, entry + 12);
    offset += image.length;
  }
  return Buffer.concat([list, ...images]);
}
