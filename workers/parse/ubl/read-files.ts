/*
 * Reads the chosen paths, XML or ZIP, into one list of invoices and one list of messages about
 * files that failed. A single collector takes the paths in turn: documents are parsed at once,
 * while archives are walked entry by entry, and an archive inside an archive goes through the same
 * walk once more. Its counters run on over all archives of a call. Passing their limits throws and
 * ends the whole call, whereas an unreadable file only adds a message.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import type { UblFatura } from '#shared/beyanname/efatura/invoice.ts';
import { EFATURA_XML_LIMITLERI } from '#shared/beyanname/efatura/limits.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { sha256Hex } from '../file-format.ts';
import { UnreadableFileError } from '../unreadable-file.ts';
import { type ArchiveEntry, archiveEntries } from '../zip-archive.ts';
import { ublFaturalariOku } from './read-invoice.ts';
import { UblHatasi } from './xml-model.ts';

const { maxXmlBytes, maxInnerZipBytes, maxEntries, maxTotalBytes } = EFATURA_XML_LIMITLERI.value;
const MB = 1024 * 1024;

const TOO_LARGE = `XML dosyası ${maxXmlBytes / MB} MB sınırını aşıyor; fatura dosyası olmayabilir.`;
const UTF_16 =
  'UTF-16 kodlu XML desteklenmez. Dosyayı UTF-8 olarak kaydedip (ya da entegratörden UTF-8 çıktı alıp) yeniden seçin.';
const ENTRY_FAILURES = {
  encrypted: 'Arşiv parolayla korunuyor. Arşivi açıp XML dosyalarını seçin.',
  damaged: 'Arşivdeki dosya bozuk; açılamadı.',
};

export interface ReadInvoices {
  /** XML documents, whether they stood alone or in an archive. */
  dosyaSayisi: number;
  faturalar: { dosya: string; sha256: string; fatura: UblFatura }[];
  hatalar: { dosya: string; ileti: string }[];
}

const isZip = (name: string) => /\.zip$/i.test(name);
/**
 * Besides the byte order marks FF FE and FE FF, a zero byte gives UTF-16 away: without a mark, "<"
 * is written 3C 00 or 00 3C.
 */
const isUtf16 = ([first, second]: Uint8Array) =>
  first === 0xff || first === 0xfe || first === 0 || second === 0;

/** Reads one document at a time and keeps only what it says. What is wrong with a file fails only that file. */
class InvoiceCollector {
  readonly read: ReadInvoices = { dosyaSayisi: 0, faturalar: [], hatalar: [] };
  /**
   * Both counters cover archive entries only; XML files chosen directly add nothing to them.
   */
  #entries = 0;
  #bytes = 0;

  async addPath(path: string): Promise<void> {
    const dosya = basename(path);
    if (isZip(path)) return this.#addArchive(dosya, path);
    // The size is checked first so that an oversized file is never loaded. If `stat` fails, the
    // size stays undefined and the failure of `readFile` then gives the message.
    const size = (await stat(path).catch(() => undefined))?.size;
    if (size !== undefined && size > maxXmlBytes) return this.#refuse(dosya, TOO_LARGE);
    const bytes = await readFile(path).catch(() => undefined);
    if (bytes) this.#addDocument(dosya, bytes);
    else this.#refuse(dosya, 'Dosya okunamadı. Başka bir programda açık olmadığından emin olun.');
  }

  #refuse(dosya: string, ileti: string): void {
    this.read.hatalar.push({ dosya, ileti });
  }

  /** A part of an archive that is too large would pass for all of it, so nothing is taken. */
  #count(entries: number, bytes: number): void {
    this.#entries += entries;
    this.#bytes += bytes;
    if (this.#entries > maxEntries || this.#bytes > maxTotalBytes)
      throw new ZvError(
        'DOGRULAMA',
        'Seçilen arşivler bir kerede okunamayacak kadar büyük. Faturaları ay ay seçin.',
      );
  }

  #addDocument(dosya: string, bytes: Buffer): void {
    this.read.dosyaSayisi++;
    try {
      if (!bytes.length) throw new UblHatasi('Dosya boş.');
      if (isUtf16(bytes)) throw new UblHatasi(UTF_16);
      const sha256 = sha256Hex(bytes);
      // The parser returns its whole list before the first push, so a document with one unreadable
      // invoice adds none. Invoices from one envelope share `dosya` and `sha256`.
      for (const fatura of ublFaturalariOku(decodeTextBytes(bytes)))
        this.read.faturalar.push({ dosya, sha256, fatura });
    } catch (error) {
      if (error instanceof UblHatasi || error instanceof UnreadableFileError)
        this.#refuse(dosya, error.message);
      else if (error instanceof RangeError)
        this.#refuse(dosya, 'Faturadaki tutarlar okunamayacak kadar büyük.');
      else throw error;
    }
  }

  async #addArchive(dosya: string, source: string | Buffer): Promise<void> {
    // Counts outcomes, good or bad. If the number is the same after the walk, the archive held
    // nothing to read or refuse, for instance only PDFs.
    const told = () => this.read.faturalar.length + this.read.hatalar.length;
    const before = told();
    const entries = archiveEntries(source);
    try {
      for (;;) {
        const next = await entries
          .next()
          .catch(() => this.#refuse(dosya, 'ZIP arşivi açılamadı; eksik ya da bozuk.'));
        // After a failed step `next` is undefined, because the catch handler returns nothing;
        // invoices collected before it are kept.
        if (!next || next.done) break;
        // Counted before the entry's kind is known, so PDFs and other skipped entries use up the
        // limit too.
        this.#count(1, 0);
        // Only an archive read from a path may hold another. An inner one arrives as a Buffer, so
        // a third level is refused.
        await this.#addEntry(`${dosya} › ${next.value.name}`, next.value, typeof source === 'string');
      }
    } finally {
      await entries.return(undefined);
    }
    if (told() === before) this.#refuse(dosya, 'Arşivde XML dosyası yok.');
  }

  /** Archives also hold each invoice as PDF or HTML, and often each one in an archive of its own. */
  async #addEntry(dosya: string, { name, unsafe, read }: ArchiveEntry, mayNest: boolean): Promise<void> {
    if (unsafe) return this.#refuse(dosya, `Arşivdeki bu dosya güvenlik nedeniyle okunmadı: ${unsafe}.`);
    const nested = isZip(name);
    // macOS puts metadata files under `__MACOSX/` that repeat the names of the real ones, so they
    // would end in .xml without being XML.
    if (name.startsWith('__MACOSX/') || !(nested || /\.xml$/i.test(name))) return;
    const unpackFirst = 'İç içe arşiv okunmadı. Arşivi açıp içindeki dosyaları seçin.';
    if (nested && !mayNest) return this.#refuse(dosya, unpackFirst);
    const cap = nested ? maxInnerZipBytes : maxXmlBytes;
    const content = await read(cap);
    // A failed entry is charged its full cap, so a run of failing entries reaches the limit as
    // well. An inner archive counts with its own bytes, and its entries are then added on top.
    this.#count(0, 'bytes' in content ? content.bytes.length : cap);
    if ('failure' in content)
      this.#refuse(dosya, { ...ENTRY_FAILURES, exceeded: nested ? unpackFirst : TOO_LARGE }[content.failure]);
    else if (nested) await this.#addArchive(dosya, content.bytes);
    else this.#addDocument(dosya, content.bytes);
  }
}

/** The e-invoices of XML files and ZIP archives. */
export async function readInvoiceFiles({ paths }: { paths: readonly string[] }): Promise<ReadInvoices> {
  const collector = new InvoiceCollector();
  for (const path of paths) await collector.addPath(path);
  return collector.read;
}
