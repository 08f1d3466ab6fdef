/*
 * Answers the requests for a period's journal: its summary with checks, its main accounts and its
 * lines by page. The slow reading is done in an asynchronous prepare step, whose result reaches a
 * synchronous handler as third argument. A period without a journal passes through as undefined
 * and gets an empty answer instead of an error. The summary also writes the cash findings, and the
 * same two steps serve as a control that can be run for a period.
 */
import { setImmediate } from 'node:timers/promises';
import { kasaBulgulari } from '#engine/bulgu/of-views.ts';
import { JOURNAL_CASH } from '#shared/bulgu/sources.ts';
import {
  type JournalRecord,
  yevmiyeHesaplar,
  yevmiyeOzet,
  yevmiyeSatirlar,
} from '#shared/contracts/belge/yevmiye.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { type Steps, withPauses } from '#shared/data/steps.ts';
import { formatInteger } from '#shared/text/display.ts';
import { offerRunControl } from '../../bulgu/run-controls.ts';
import { bulgulariYazIzinli } from '../../bulgu/write.ts';
import { journalFiguresAside } from '../../db/check/sum-journal.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import { accountNames } from '../../db/stores/analiz/trial-balance-lines.ts';
import { getActiveJournalImport, type JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import { journalLinesInSteps } from '../../db/stores/belge/journal-lines.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { journalChecks } from './checks.ts';

const YOK_MESAJI = 'Bu dönem için saklı yevmiye yok. Muhasebe programından yevmiye aktarın.';

export function registerYevmiyeService(router: Router): void {
  router.handle(yevmiyeOzet, ozetOf, { prepare: checkedJournal });
  router.handle(yevmiyeHesaplar, mainAccounts, { prepare: summedJournal });
  // The page is complete once prepared, so the handler only hands it on. Reading it in steps with
  // pauses lets other requests in between.
  router.handle(yevmiyeSatirlar, (_input, _ctx, page: ResultOf<typeof yevmiyeSatirlar>) => page, {
    prepare: (input, ctx) => withPauses(linePage(input, ctx), setImmediate),
  });
  offerRunControl({
    ad: 'Yevmiye kasa kontrolü',
    // Gives undefined for a period without a journal, else the time at which its import row last
    // changed.
    okunan: ({ db, company, period }) => getActiveJournalImport(db, company.id, period.id)?.updatedAt,
    // Split like the endpoint: the awaiting is done first, and the returned function then runs in
    // one go, writing the findings through ozetOf.
    async hazirla({ companyId, periodId }, ctx) {
      const place = { companyId, periodId };
      const checked = await checkedJournal(place, ctx);
      return () => ozetOf(place, ctx, checked);
    },
  });
}

type Place = InputOf<typeof yevmiyeOzet>;

/**
 * Returns the journal along with its checks, so that ozetOf can tell whether it is still the
 * active one after the wait.
 */
async function checkedJournal({ companyId, periodId }: Place, { db, handle }: HandlerContext) {
  const journal = getActiveJournalImport(db, companyId, periodId);
  return journal && { journal, checks: await journalChecks(handle, journal) };
}

async function summedJournal({ companyId, periodId }: Place, { db, handle }: HandlerContext) {
  const journal = getActiveJournalImport(db, companyId, periodId);
  return journal && { journal, accounts: (await journalFiguresAside(handle, journal)).mains };
}

/**
 * Has a side effect: besides answering, it writes the cash findings under the journal's id. If
 * another journal became active during the preparation, only the writing is left out; the answer
 * still describes the journal that was checked.
 */
function ozetOf(
  { companyId, periodId }: Place,
  ctx: HandlerContext,
  checked: Awaited<ReturnType<typeof checkedJournal>>,
): ResultOf<typeof yevmiyeOzet> {
  const { db } = ctx;
  if (!checked) return { durum: 'yok', mesaj: YOK_MESAJI, kayit: null, tutarlilik: null, kasa: null };
  const { journal, checks } = checked;
  // A journal that has been replaced meanwhile speaks no more.
  if (getActiveJournalImport(db, companyId, periodId)?.id === journal.id)
    bulgulariYazIzinli(ctx, {
      companyId,
      periodId,
      runId: journal.id,
      restsOn: [journal.id],
      unjudged: [],
      scopeKey: JOURNAL_CASH,
      sourceType: 'nakit_kontrol',
      items: kasaBulgulari(checks.kasa, journal.id),
    });
  return {
    durum: 'var',
    mesaj: `${formatInteger(journal.lineCount)} yevmiye satırı saklı (${formatInteger(journal.voucherCount)} fiş).`,
    kayit: toJournalRecord(db, journal),
    ...checks,
  };
}

/**
 * Counts and totals are those stored at import, not sums of the lines. The source's name is looked
 * up now and is null if its record isn't found.
 */
const toJournalRecord = (db: Db, journal: JournalImportRow): JournalRecord => ({
  id: journal.id,
  kaynakAdi: findById({ db }, dataSources, journal.dataSourceId)?.name ?? null,
  aktarildi: journal.importedAt,
  satir: journal.lineCount,
  mizanSatiri: journal.mizanLineCount,
  fis: journal.voucherCount,
  acilisSatiri: journal.openingCount,
  kapanisSatiri: journal.closingCount,
  borcMinor: journal.totalDebitMinor,
  alacakMinor: journal.totalCreditMinor,
  ilkTarih: journal.firstDate,
  sonTarih: journal.lastDate,
  sha256: journal.sourceSha256,
});

function mainAccounts(
  _place: Place,
  { db }: HandlerContext,
  summed: Awaited<ReturnType<typeof summedJournal>>,
): ResultOf<typeof yevmiyeHesaplar> {
  if (!summed) return { hesaplar: [] };
  const { journal, accounts } = summed;
  // Names come from the trial balance linked to the journal; an account that it doesn't name gets
  // null below.
  const names = accountNames(
    db,
    journal.trialBalanceId,
    accounts.map(({ mainCode }) => mainCode),
  );
  return {
    hesaplar: accounts.map(({ mainCode, lines, debitMinor, creditMinor }) => ({
      kod: mainCode,
      ad: names.get(mainCode) ?? null,
      satir: lines,
      borcMinor: debitMinor,
      alacakMinor: creditMinor,
    })),
  };
}

/** "120 01", "120-01" or "120." while it is typed, in the form in which journals are stored. */
const storedForm = (accountCode: string | undefined): string | undefined =>
  accountCode
    ?.toUpperCase()
    .split(/[\s./-]+/)
    .filter(Boolean)
    .join('.');

/**
 * The filter's account is brought into stored form first, so "131-01" finds 131.01, and "131."
 * finds 131 and what lies under it. Pages count from 1.
 */
function* linePage(
  { companyId, periodId, sayfa, boyut, ...filter }: InputOf<typeof yevmiyeSatirlar>,
  { db }: HandlerContext,
): Steps<ResultOf<typeof yevmiyeSatirlar>> {
  const journal = getActiveJournalImport(db, companyId, periodId);
  if (!journal) return { toplam: 0, sayfa, boyut, borcMinor: 0, alacakMinor: 0, satirlar: [] };
  // The offset is (sayfa - 1) * boyut: page 2 of size 2 skips two rows. The total and both sums
  // cover everything the filter matches, so they hold even on a page past the end, where rows is
  // empty.
  const { total, debitMinor, creditMinor, rows } = yield* journalLinesInSteps(
    db,
    journal.id,
    {
      accountPrefix: storedForm(filter.hesap),
      dateFrom: filter.tarihBas,
      dateTo: filter.tarihSon,
      voucherNo: filter.fisNo,
      search: filter.ara,
      onlyTrialBalance: filter.sadeceMizan,
    },
    (sayfa - 1) * boyut,
    boyut,
  );
  // Main accounts are looked up along with the accounts, as a fallback for names: a line on 131.01
  // without a name of its own shows that of 131. The set keeps a code that recurs on the page from
  // being asked for twice.
  const codes = new Set(rows.flatMap(({ accountCode, mainCode }) => [accountCode, mainCode]));
  const names = accountNames(db, journal.trialBalanceId, [...codes]);
  return {
    toplam: total,
    sayfa,
    boyut,
    borcMinor: debitMinor,
    alacakMinor: creditMinor,
    satirlar: rows.map((line) => ({
      id: line.id,
      sira: line.rowNo,
      tarih: line.txDate,
      fisNo: line.voucherNo,
      fisTuru: line.voucherType,
      sinif: line.lineClass,
      hesap: line.accountCode,
      hesapAdi: names.get(line.accountCode) ?? names.get(line.mainCode) ?? null,
      borcMinor: line.debitMinor,
      alacakMinor: line.creditMinor,
      bakiyeMinor: line.runningMinor,
      aciklama: line.description,
      belgeNo: line.documentNo,
      mizandaMi: line.inTrialBalance,
    })),
  };
}
