// A workbook is an archive of parts. Each is packed while it is written, so a long sheet never lies in memory whole.
import { Zip, ZipDeflate } from 'fflate';

/** In characters: shorter texts wait for the next ones. */
const PIECE_LENGTH = 60_000;

const encoder = new TextEncoder();

export class PartWriter {
  readonly #part: ZipDeflate;
  #waiting = '';

  constructor(part: ZipDeflate) {
    this.#part = part;
  }

  write(text: string): void {
    this.#waiting += text;
    if (this.#waiting.length < PIECE_LENGTH) return;
    this.#part.push(encoder.encode(this.#waiting));
    this.#waiting = '';
  }

  end(text = ''): void {
    this.#part.push(encoder.encode(this.#waiting + text), true);
    this.#waiting = '';
  }
}

export class PackageFile {
  readonly #pieces: Uint8Array[] = [];
  readonly #written = Promise.withResolvers<Buffer>();
  readonly #zip = new Zip((error, piece, isLast) => {
    if (error) return this.#written.reject(error);
    this.#pieces.push(piece);
    if (isLast) this.#written.resolve(Buffer.concat(this.#pieces));
  });

  /** Parts stand in the archive in the order in which they are begun. */
  begin(path: string): PartWriter {
    return new PartWriter(this.#begin(path));
  }

  addBytes(path: string, bytes: Uint8Array): void {
    this.#begin(path).push(bytes, true);
  }

  #begin(path: string): ZipDeflate {
    const part = new ZipDeflate(path);
    // The earliest that an archive can name, in local time: the same report gives the same bytes whenever it is written.
    part.mtime = new Date(1980, 0, 1);
    this.#zip.add(part);
    return part;
  }

  end(): Promise<Buffer> {
    this.#zip.end();
    return this.#written.promise;
  }
}
