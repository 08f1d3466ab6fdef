// A file may be read once for each currency. An amount is in one of them.
import { z } from 'zod';
import { AMOUNT_FIELDS, type LedgerMapping } from '#shared/belge/muavin/layout.ts';
import type { LedgerLine } from '#shared/belge/muavin/rows.ts';
import type { LedgerParseRequest } from '#shared/contracts/musteri/ledgers.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listLedgerBatches } from '../../db/stores/belge/ledger-batches.ts';
import { hasLedgerRow } from '../../db/stores/belge/ledger-entries.ts';

/**
 * The import stores its whole layout here, so other settings may stand beside these two; parsing
 * drops what the schema doesn't name.
 */
const storedLayout = z.object({ sheetIndex: z.int(), mapping: z.record(z.string(), z.int()) });

/** What other uploads took from the same columns of the file, by their currencies. */
export function otherReadings(
  db: Db,
  { companyId, fileId, currency, sheetIndex, mapping }: LedgerParseRequest,
) {
  // Only the amount columns count. Uploads that share the date and account columns but take their
  // amounts from columns 5 and 7 are different readings.
  const isSame = (stored: LedgerMapping) => AMOUNT_FIELDS.every((field) => stored[field] === mapping[field]);
  const found = listLedgerBatches(db, { companyIds: [companyId] }).filter(({ batch }) => {
    if (batch.fileId !== fileId || batch.currency === currency) return false;
    // A stored layout that doesn't fit the schema has no data, so the comparison below fails and
    // its upload is left out.
    const layout = storedLayout.safeParse(parseJson(batch.mappingJson ?? '')).data;
    return layout?.sheetIndex === sheetIndex && isSame(layout.mapping);
  });
  return {
    currencies: new Set(found.map(({ batch }) => batch.currency)),
    // One row held by both uploads is enough, so only the first line is looked up; without lines
    // there is no doubt.
    doubtOf([first]: readonly LedgerLine[]): string | null {
      const twice = found.find(({ batch }) => first && hasLedgerRow(db, batch.id, first.rowNo));
      return twice
        ? `Bu dosyanın aynı tutarları ${twice.batch.currency} olarak da yüklendi. Tutarlar ${currency} ise önce o yüklemeyi arşive alın, bunu yükleyin, sonra onu yeniden yükleyin.`
        : null;
    },
  };
}
