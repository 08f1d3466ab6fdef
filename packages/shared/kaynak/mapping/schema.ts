// Which tables and columns of an accounting program hold its vouchers, its chart of accounts and its customers.
import { z } from 'zod';
import { orNone } from '../../contracts/fields.ts';
import type { TableName } from '../sql/whitelist.ts';

/**
 * One letter or underscore and up to 127 more characters, 128 in all. The u flag with \p{L} admits
 * Turkish letters. Dots, brackets and quotes don't pass, so "dbo.FISLER" is refused: the schema
 * has a field of its own.
 */
export const SQL_IDENTIFIER_PATTERN = /^[\p{L}_][\p{L}\p{N}_$#@ ]{0,127}$/u;

/**
 * The length checks abort, so an empty name gets one message and not the pattern's as well.
 */
export const identifier = z
  .string('Ad boş olamaz.')
  .trim()
  .min(1, { error: 'Ad boş olamaz.', abort: true })
  .max(128, { error: 'Ad en fazla 128 karakter olabilir.', abort: true })
  .regex(SQL_IDENTIFIER_PATTERN, 'Tablo veya sütun adı yalnız harf, rakam, boşluk ve _ $ # @ içerebilir.');

const optional = orNone(identifier);
/**
 * Lets an empty value through; where one is required, as in the firm filter, the user of this
 * schema adds the minimum.
 */
export const filterValue = z.string().trim().max(100, 'Değer en fazla 100 karakter olabilir.');
/**
 * The default makes this an array even when the input leaves it out, so the rules below can read
 * its length directly.
 */
export const voucherTypeValues = z
  .array(filterValue)
  .max(20, 'En çok yirmi fiş türü değeri yazılabilir.')
  .default([]);
/**
 * Spread into each table's object. A missing schema becomes "dbo", but an empty string is refused,
 * since the default stands in for undefined only.
 */
const tableName = { schema: identifier.default('dbo'), table: identifier };

const sideValuesSchema = z.object({
  debit: z
    .array(filterValue)
    .min(1, 'Borç yön değerlerinden en az birini yazın (ör. B).')
    .max(5, 'En çok beş borç yön değeri yazılabilir.'),
  credit: z
    .array(filterValue)
    .min(1, 'Alacak yön değerlerinden en az birini yazın (ör. A).')
    .max(5, 'En çok beş alacak yön değeri yazılabilir.'),
});
export type SideValues = z.output<typeof sideValuesSchema>;

/** Two columns, or one with a column that tells its side. */
const amountColumns = { debit: optional, credit: optional, amount: optional, side: optional };
/**
 * Shared by the voucher lines and their header, because a program may keep these columns in either
 * table. The rules of linesSchema then look in both places.
 */
const voucherColumns = { date: optional, voucherNo: optional, voucherType: optional };

/**
 * Which columns are needed depends on the others, and no single field can check that, so
 * superRefine does it over the whole object. The account code is the one column that is required
 * outright.
 */
const linesSchema = z
  .object({
    ...tableName,
    columns: z.object({
      ...voucherColumns,
      accountCode: identifier,
      ...amountColumns,
      description: optional,
      documentNo: optional,
    }),
    sideValues: orNone(sideValuesSchema),
    header: orNone(
      z.object({
        ...tableName,
        lineKey: identifier,
        headerKey: identifier,
        columns: z.object(voucherColumns),
      }),
    ),
    openingValues: voucherTypeValues,
    closingValues: voucherTypeValues,
  })
  .superRefine(({ columns, sideValues, header, openingValues, closingValues }, context) => {
    // Adding an issue doesn't stop the check, so one pass can report amounts, date and voucher
    // type together. The path is relative to the lines; from the whole mapping it reads
    // "lines.columns.debit".
    const refuse = (field: string, message: string) =>
      context.addIssue({ code: 'custom', path: ['columns', field], message });
    // Either pair must be complete: a debit column without a credit column fails unless amount,
    // side and the side values are all there. The message sits at debit in both cases.
    if (!(columns.debit && columns.credit) && !(columns.amount && columns.side && sideValues))
      refuse(
        'debit',
        'Borç ve alacak sütunlarını ya da tek tutar sütunu ile borç / alacak yönü sütununu ve değerlerini eşleyin.',
      );
    if (!columns.date && !header?.columns.date)
      refuse('date', 'Tarih sütununu fiş satırı veya fiş başlığı tablosundan eşleyin.');
    // The sum is above zero as soon as one of the lists has a value. Such values need a voucher
    // type column to be compared with, in the lines or in the header.
    if (openingValues.length + closingValues.length && !columns.voucherType && !header?.columns.voucherType)
      refuse('voucherType', 'Açılış veya kapanış fişi değeri yazıldıysa fiş türü sütunu da eşlenmelidir.');
  });

/**
 * filter.on tells which table holds the firm column: "satir" the voucher lines, "baslik" their
 * header. The last rule refuses "baslik" when no header is mapped, as the filter would then have
 * no table.
 */
export const sourceMappingSchema = z
  .object({
    lines: linesSchema,
    accounts: orNone(
      z.object({ ...tableName, columns: z.object({ code: identifier, name: identifier, level: optional }) }),
    ),
    /** Tells one firm's rows from the others'. */
    filter: orNone(
      z.object({
        column: identifier,
        value: filterValue.min(1, 'Firma süzgecinin değerini yazın.'),
        on: z.enum(['satir', 'baslik']).default('satir'),
      }),
    ),
    customers: orNone(
      z.object({ ...tableName, columns: z.object({ code: identifier, title: identifier, taxNo: optional }) }),
    ),
    customerMoves: orNone(
      z.object({
        ...tableName,
        columns: z.object({
          customerCode: identifier,
          date: identifier,
          ...amountColumns,
          description: optional,
          documentNo: optional,
        }),
        sideValues: orNone(sideValuesSchema),
      }),
    ),
  })
  .refine(({ filter, lines }) => filter?.on !== 'baslik' || Boolean(lines.header), {
    path: ['filter', 'on'],
    error: 'Firma süzgeci fiş başlığındaysa başlık tablosunu da eşleyin.',
  });
export type SourceMapping = z.output<typeof sourceMappingSchema>;
/**
 * The shape before parsing: whatever has a default, such as schema, filter.on or openingValues,
 * may be left out here but is present in SourceMapping.
 */
export type SourceMappingInput = z.input<typeof sourceMappingSchema>;

/** Every table and column that the mapping puts into a statement. */
export function mappingIdentifiers(mapping: SourceMapping): (TableName & { columns: string[] })[] {
  const { lines, filter, accounts, customers, customerMoves } = mapping;
  const { header } = lines;
  // Gives the filter column only to the table it belongs to; for the other one it yields null,
  // which entry drops.
  const filterOn = (place: string) => (filter?.on === place ? filter.column : null);
  // Leaves out unmapped columns: "KOD", null, "AD" gives KOD and AD. Repeats stay, for instance
  // when the filter column is also mapped.
  const entry = ({ schema, table }: TableName, ...names: (string | null | undefined)[]) => ({
    schema,
    table,
    columns: names.flatMap((name) => name || []),
  });
  // lineKey is listed with the lines and headerKey with the header, as each is a column of that
  // table. New entries inside a columns object are picked up by Object.values; a column kept
  // outside it must be added here by hand.
  return [
    entry(lines, ...Object.values(lines.columns), header?.lineKey, filterOn('satir')),
    ...(header
      ? [entry(header, header.headerKey, ...Object.values(header.columns), filterOn('baslik'))]
      : []),
    ...[accounts, customers, customerMoves].flatMap((part) =>
      part ? entry(part, ...Object.values(part.columns)) : [],
    ),
  ];
}
