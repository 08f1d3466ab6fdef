/*
 * Keeps a period's stored comparisons in step with the books they are made of. parmakIzi gathers
 * ids, update times and totals of the trial balance, journal, bank statements, analysis run and
 * ledgers into one digest, so that a change in one of them gives another fingerprint. uret then
 * recalculates the kinds one after another, writes each, and reports their errors together.
 */
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { KARSILASTIRMA_TURLERI } from '#shared/karsilastirma/kinds.ts';
import { quarterOf } from '#shared/sirket/periods/period-label.ts';
import { systemContext } from '../../../db/history/save.ts';
import { latestRunRef } from '../../../db/stores/analiz/analysis-runs.ts';
import { periodLedgers } from '../../../db/stores/belge/current-ledger.ts';
import { getActiveJournalImport } from '../../../db/stores/belge/journal-imports.ts';
import { listComparisonResults } from '../../../db/stores/karsilastirma/comparison-results.ts';
import { listStatementsTouching } from '../../../db/stores/nakit/bank-statements.ts';
import { monthlyBalances } from '../../../karsilastirma/monthly-balances.ts';
import { karsilastirmaYenile, oncedenHesapla, oncedenYaz } from '../../../karsilastirma/refresh.ts';
import { digestOf } from '../../../security/digest.ts';
import { type DerivationNode, writeAsSystem } from '../node.ts';
import { currentMizan, MIZAN_GEREKIR, mizanIzi } from './trial-balance.ts';

export const comparisonNode: DerivationNode = {
  modul: 'analiz',
  kaynak: MIZAN_GEREKIR,
  parmakIzi(books) {
    const { db, company, period } = books;
    const mizan = currentMizan(books);
    const journal = getActiveJournalImport(db, company.id, period.id);
    const statements = listStatementsTouching(db, company.id, { from: period.startDate, to: period.endDate });
    // Results of books that are gone are refreshed once more.
    if (!mizan && !journal && !statements.length)
      return listComparisonResults(db, company.id, period.id).length ? 'karsilastirma:girdi-yok' : null;
    const ledgers = periodLedgers(db, company.id, period.id);
    const months = monthRange(monthOf(period.startDate), monthOf(period.endDate));
    // Without a ledger the trial balances of all months stand for it.
    const labels = ledgers.length ? [] : [...months, ...new Set(months.map(quarterOf))];
    // A month may have up to four balances; null and absent ones are dropped here. One balance can
    // stand under several labels, so the Set below keeps each id and total once.
    const balances = monthlyBalances(db, company.id, labels).flatMap(
      ({ last, before, closed, formerly = null }) =>
        [last, before, closed, formerly].filter((one) => one !== null),
    );
    // The prefixes and the '-' for nothing keep the sources apart, so an id can't pass from one to
    // another unnoticed. Statements are sorted because their order in the list must not change the
    // digest.
    const parts = [
      `tb:${mizan ? mizanIzi(db, mizan) : '-'}`,
      `yv:${journal ? `${journal.id}:${journal.updatedAt}` : '-'}`,
      `ek:${
        statements
          .map(({ id, updatedAt }) => `${id}:${updatedAt}`)
          .sort()
          .join(',') || '-'
      }`,
      `an:${latestRunRef(db, company.id, period.id)?.id ?? '-'}`,
      `mv:${ledgers.map(({ batch }) => batch.id).join(',') || '-'}`,
      ...new Set(balances.map(({ id, totalDebitMinor }) => `ay:${id}:${totalDebitMinor}`)),
      // While it was in the archive, nothing that came was compared.
      ...(period.version > 1 ? [`dn:${period.version}`] : []),
    ];
    return `karsilastirma:${digestOf(parts.join('|'))}`;
  },
  // Every kind, since a new journal brings a new ledger; each in a transaction of its own, so that the window answers between.
  async uret(ctx) {
    const { db, handle, period, emit, logger, clock } = ctx;
    const errors: string[] = [];
    for (const tur of KARSILASTIRMA_TURLERI) {
      const repo = systemContext(db, clock().toISOString());
      const writing = { db, handle, repo, emit, logger };
      // Calculating and preparing are awaited before the transaction opens; writeAsSystem's result
      // is used without an await, so its work has to be synchronous.
      const ready = await oncedenYaz(writing, period, await oncedenHesapla(handle, period, tur));
      errors.push(
        ...writeAsSystem(ctx, (repo) =>
          karsilastirmaYenile({ db, repo, emit, logger }, { period, turler: [tur], ready }),
        ).hatalar,
      );
    }
    // An error that a kind reports doesn't stop the later kinds, and what was written for the
    // others stays. One such error is enough for 'basarisiz'.
    return errors.length
      ? { durum: 'basarisiz', mesaj: errors.join(' ') }
      : { durum: 'basarili', mesaj: 'Karşılaştırmalar yenilendi.' };
  },
};
