import { z } from 'zod';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { type EngineEntry, ledgerKeyOf, toEngineEntry } from '#shared/belge/muavin/entry.ts';
import type { CustomerOf } from '#shared/belge/muavin/open-items.ts';
import type { Steps } from '#shared/data/steps.ts';
import { DATE_RANGE } from '#shared/dates/iso-date.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { carriedVouchersInSteps } from '../../db/stores/belge/carried-vouchers.ts';
import type { LedgerBatchDetail, LedgerBatchRow } from '../../db/stores/belge/ledger-batches.ts';
import { ledgerEntryPages } from '../../db/stores/belge/ledger-entries.ts';
import { isOfCounterparty } from '../../db/stores/belge/ledger-openings.ts';
import { holdsBothSides } from '../../db/stores/belge/newer-uploads.ts';
import { linkedCustomers } from './links.ts';

/**
 * One upload's entries as they are held against another's; with a key only that counterparty's. Of a whole ledger an
 * empty entry stands for one that is no counterparty's: both sides of a voucher would net each invoice to nothing.
 */
export function* uploadEntries(
  db: Db,
  batch: LedgerBatchRow,
  key: string | null,
): Steps<Iterable<EngineEntry | null>> {
  const { closing: without } = yield* carriedVouchersInSteps(db, batch.id);
  const isWanted = isOfCounterparty(holdsBothSides(db, batch), key ? [key] : null);
  function* read(): Generator<EngineEntry | null> {
    const slice = { ledger: batch.id, accountPrefix: '', ...DATE_RANGE.value, without };
    for (const page of ledgerEntryPages(db, slice))
      for (const entry of page.map(toEngineEntry))
        if (!key || ledgerKeyOf(entry) === key) yield isWanted(entry) ? entry : null;
  }
  return read();
}

const mappingSchema = z.object({ mapping: z.record(z.string(), z.number()) });

/** A list with a single amount says nothing of its sides, unless a word beside it does. */
export function hasDebitAndCredit({ mappingJson }: Pick<LedgerBatchRow, 'mappingJson'>): boolean {
  const { mapping } = mappingSchema.safeParse(parseJson(mappingJson ?? '')).data ?? {};
  return !mapping || mapping.amount === undefined || mapping.side !== undefined;
}

/** The customer whose a counterparty's code is on a day, as users have linked it. */
export function customersOfCodes(db: Db, companyId: string): (day: string) => CustomerOf {
  const linkedOn = linkedCustomers(db, companyId);
  return (day) => {
    const linked = linkedOn(day);
    return (key) => linked.get(canonicalCode(key))?.id;
  };
}

export const batchSource = (label: string, { batch, fileName }: LedgerBatchDetail): SourceRef =>
  src('kayit', batch.id, `${label}: ${fileName}`, { table: 'ledger_batches' });
