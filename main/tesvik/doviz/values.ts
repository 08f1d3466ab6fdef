// Columns whose value another program may have written: what isn't known reads as a fixed one.
import { DD_ALAN_KAYNAKLARI, type DdAlanKaynagi } from '#shared/tesvik/doviz/alan-kaynaklari.ts';
import { DD_BELGE_DURUMLARI, type DdBelgeDurumu } from '#shared/tesvik/doviz/belgeler.ts';
import { DD_LIMIT_KAYIT_TURLERI, DD_LIMIT_KAYNAKLARI, DD_LIMIT_TURLERI } from '#shared/tesvik/doviz/limit.ts';
import { DD_ODEME_TURLERI, type DdOdemeTuru } from '#shared/tesvik/doviz/odemeler.ts';

/**
 * Builds the reader of one column. The match is exact, case included. NoInfer keeps the fallback
 * from widening the type, so a fallback that isn't among the values fails to compile.
 */
const oneOf =
  <const Value extends string>(values: readonly Value[], otherwise: NoInfer<Value>) =>
  (stored: string): Value =>
    values.find((value) => value === stored) ?? otherwise;

export const toSource: (stored: string) => DdAlanKaynagi = oneOf(DD_ALAN_KAYNAKLARI, 'elle');
export const documentStateOf: (stored: string) => DdBelgeDurumu = oneOf(DD_BELGE_DURUMLARI, 'bekliyor');
export const paymentKindOf: (stored: string) => DdOdemeTuru = oneOf(DD_ODEME_TURLERI, 'beklenen');
/**
 * Anything but 'arsiv' reads as 'aktif', so a row with an unfamiliar status is shown as active
 * rather than hidden among the archived.
 */
export const statusOf: (stored: string) => 'aktif' | 'arsiv' = oneOf(['aktif', 'arsiv'], 'aktif');

const limitTypeOf = oneOf(DD_LIMIT_TURLERI, 'satis');
const entryKindOf = oneOf(DD_LIMIT_KAYIT_TURLERI, 'teyit');
const limitSourceOf = oneOf(DD_LIMIT_KAYNAKLARI, 'banka');

/**
 * Gives back just these three columns, each with its own fallback; the other columns of the row
 * have to be taken from the row itself.
 */
export const limitEntryValues = (row: { limitType: string; entryKind: string; source: string }) => ({
  limitType: limitTypeOf(row.limitType),
  entryKind: entryKindOf(row.entryKind),
  source: limitSourceOf(row.source),
});
