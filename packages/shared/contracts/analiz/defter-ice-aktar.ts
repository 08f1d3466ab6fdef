import { z } from 'zod';
import { BOOK_ENTRY_KINDS } from '../../analiz/defter/entries.ts';
import { BOOK_IMPORT_COLUMNS } from '../../analiz/defter/import/headings/columns.ts';
import { SAID_SIDES } from '../../analiz/defter/import/headings/said-columns.ts';
import { signedMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, orNone } from '../fields.ts';
import { duplicateDocumentSchema } from './defter.ts';

const columnIndex = z.int().min(0).max(16_383);
const mappingSchema = z.partialRecord(z.enum(BOOK_IMPORT_COLUMNS), columnIndex);

const ofPeriod = { companyId: idSchema, periodId: idSchema };
const importing = { permission: 'import', module: 'analiz' } as const;

const pickedFileSchema = z.object({
  status: z.literal('ok'),
  token: z.string(),
  fileName: z.string(),
  format: z.enum(['xlsx', 'xls', 'csv']),
  sheets: z.array(
    z.object({
      index: z.int(),
      name: z.string(),
      /** The first rows as texts, among them the headings. */
      head: z.array(z.array(z.string())),
    }),
  ),
  /** As the last list with these headings was read, or as its headings tell; none when no row looks like headings. */
  suggestion: z
    .object({
      sheetIndex: z.int(),
      headerRow: z.int(),
      mapping: mappingSchema,
      defaultKind: z.enum(BOOK_ENTRY_KINDS).optional(),
    })
    .nullable(),
});
export type PickedBookFile = z.output<typeof pickedFileSchema>;

export const defterDosyaSec = defineProcedure({
  name: 'defter.dosyaSec',
  description:
    'Defter-Beyan Sistemi’nin gelir ve gider listesini açıp sütunlarını tanır. Kayıt yazmaz: okunan dosya içe aktarılana kadar bellekte bekler.',
  input: z.object(ofPeriod),
  output: z.discriminatedUnion('status', [pickedFileSchema, z.object({ status: z.literal('iptal') })]),
  ...importing,
});

const SIDE = z.enum(SAID_SIDES);

export const defterSutunSec = defineProcedure({
  name: 'defter.sutunSec',
  description:
    'Açılmış dosyanın para sütunlarını kullanıcının dediği gibi gelir, gider ya da sayılmaz olarak yeniden okur. Kayıt yazmaz; söylenenler liste içe aktarılınca sonraki ayın dosyası için saklanır.',
  input: z.object({
    ...ofPeriod,
    token: z.string().max(100),
    sheetIndex: z.int().min(0),
    /** All that is said of the sheet's columns; nothing where the program shall read them by itself. */
    columns: z.array(z.object({ column: columnIndex, side: SIDE })).max(1000),
  }),
  output: pickedFileSchema,
  ...importing,
});

const previewInput = {
  ...ofPeriod,
  token: z.string().max(100),
  sheetIndex: z.int().min(0),
  /** From 0. */
  headerRow: z.int().min(0),
  mapping: mappingSchema,
  /** Of rows whose own kind can't be read. */
  defaultKind: orNone(z.enum(BOOK_ENTRY_KINDS)),
  /** Entries that don't belong into the book, as `doubts` names them: the list is read with them, and they aren't counted. */
  leftOut: z.array(z.string().max(50)).max(200_000).default([]),
  /** Also about what was left out of earlier files of the list, which is left out by itself otherwise. */
  asksAgain: z.boolean().default(false),
};

export const defterOnizle = defineProcedure({
  name: 'defter.onizle',
  description:
    'Açılmış dosyanın eşlenen sütunlarından okunabilen kayıtları, atlanan satırları ve tekrar eden belge numaralarını gösterir. Hiçbir kaydı değiştirmez.',
  input: z.object(previewInput),
  output: z.object({
    mappingErrors: z.array(z.string()),
    entryCount: z.int(),
    /** It has no entries, since its money is in the book already or was left out: its import notes that. */
    isCounted: z.boolean(),
    duplicates: z.array(duplicateDocumentSchema),
    /** What all entries of a kind come to: the user knows what he earned and spent. */
    totals: z.array(
      z.object({
        kind: z.enum(BOOK_ENTRY_KINDS),
        count: z.int(),
        amount: z.string(),
        vat: z.string(),
        /** Which columns and descriptions make it, with their sums. */
        names: z.string(),
      }),
    ),
    /** Which rows and columns of money count for nothing, with their sums. */
    uncounted: nullableText,
    /** The file's own columns of money, where they may be chosen, and as what each was read. */
    columns: z.array(
      z.object({ column: z.int(), heading: z.string(), amountMinor: signedMinor, side: SIDE }),
    ),
    /** Its user has told it of them. */
    areColumnsSaid: z.boolean(),
    /** The first of them. */
    entries: z.array(
      z.object({
        rowNo: z.int(),
        entryDate: z.string(),
        kind: z.enum(BOOK_ENTRY_KINDS),
        documentNo: nullableText,
        description: z.string(),
        amountMinor: signedMinor,
        vatMinor: signedMinor,
      }),
    ),
    skippedCount: z.int(),
    /** The first of them. */
    skipped: z.array(z.object({ rowNo: z.int(), reason: z.string() })),
    warnings: z.array(z.string()),
    /** Where the file's own figures contradict the entries; the import asks for `acceptDoubts`. */
    doubts: z.array(
      z.object({
        text: z.string(),
        /** It asks whether the columns are what they were read as. */
        isOfColumns: z.boolean().optional(),
        /** The entries that may be left out for an answer. */
        rows: z.array(z.string()),
        /** The same by name and sum, where they have several. */
        parts: z.array(z.object({ name: z.string(), rows: z.array(z.string()) })),
      }),
    ),
    assumptions: z.array(z.string()),
    /** From whom the book has nothing yet, the largest first: what is its owner's own or lasts may be left out by `rows`. */
    newSellers: z.array(
      z.object({
        name: z.string(),
        kind: z.enum(BOOK_ENTRY_KINDS),
        amountMinor: signedMinor,
        rows: z.array(z.string()),
      }),
    ),
    /** So many entries were left out by themselves, as in earlier files of the list. */
    leftOutAgain: z.int(),
  }),
  ...importing,
});

export const defterIceAktar = defineProcedure({
  name: 'defter.iceAktar',
  description:
    'Önizlenen kayıtları deftere ekler. Tekrar eden belge ya da kayıt onaylanmadıkça ya da bir kaydın ayı kapalıysa hiçbirini yazmaz.',
  input: z.object({
    ...previewInput,
    acceptDuplicates: z.boolean().default(false),
    /** Rows that the book has already are left out. */
    onlyNew: z.boolean().default(false),
    acceptDoubts: z.boolean().default(false),
  }),
  output: z.object({ created: z.int(), skipped: z.int() }),
  ...importing,
  audit: true,
  periodExempt: 'Kayıtlar birden çok aya yayılabilir; her birinin ayı yazılmadan önce ayrı denetlenir.',
});

export const defterIceAktarContracts = [
  defterDosyaSec,
  defterSutunSec,
  defterOnizle,
  defterIceAktar,
] as const;
