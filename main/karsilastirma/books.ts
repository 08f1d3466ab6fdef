// What the comparisons read of the trial balance, the journal and the statements.

import { z } from 'zod';
import type { YevmiyeButunlugu } from '#engine/karsilastirma/findings.ts';
import type { Hareket } from '#engine/karsilastirma/kind.ts';
import type { MaliTabloGirdisi, TabloKalemi } from '#engine/karsilastirma/mali-tablo-mizan.ts';
import type { MizanYevmiyeGirdisi } from '#engine/karsilastirma/mizan-yevmiye.ts';
import { type Movements, mizanOzetiInSteps } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import type { Steps } from '#shared/data/steps.ts';
import { src } from '#shared/money/source-ref.ts';
import { figureDtoSchema } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../db/connection.ts';
import { runForContext } from '../db/stores/analiz/run-context.ts';
import { listStatementLines, listStatements } from '../db/stores/analiz/run-results.ts';
import { hasMovementTotals } from '../db/stores/analiz/trial-balance-lines.ts';
import { lineFiguresInSteps } from '../db/stores/analiz/trial-balance-steps.ts';
import { guncelMizan, type TrialBalanceRow } from '../db/stores/analiz/trial-balances.ts';
import { getActiveJournalImport } from '../db/stores/belge/journal-imports.ts';
import { keptJournalSums, unbalancedVouchers } from '../db/stores/belge/journal-totals.ts';
import type { FiscalPeriodRow } from '../db/stores/sirket/periods.ts';

/**
 * The period row carries its companyId too, so both generators look records up by company and
 * period from this one object.
 */
export interface Books {
  db: Db;
  period: FiscalPeriodRow;
}

const MIZAN_YOK_NEDENI =
  'Seçili dönemde mizan yok. Mizanı Veri > Belge yükle ekranından yükleyin ya da muhasebe programından aktarın.';

/**
 * The three spreadsheet types share one label. A type that isn't listed still gets a readable name
 * in mizanKaynakEtiketi, which falls back to "Mizan (type)".
 */
const SOURCE_NAMES: ReadonlyMap<string, string> = new Map([
  ['sql', 'Muhasebe programı'],
  ['xlsx', 'Excel / CSV dosyası'],
  ['xls', 'Excel / CSV dosyası'],
  ['csv', 'Excel / CSV dosyası'],
  ['pdf', 'PDF dosyası'],
  ['spread', 'Hesap tablosu'],
]);

/**
 * Joins the kind of source and its own label: 'xlsx' with ' ocak.xlsx ' gives "Excel / CSV dosyası
 * · ocak.xlsx".
 */
export function mizanKaynakEtiketi({
  sourceType,
  sourceLabel,
}: Pick<TrialBalanceRow, 'sourceType' | 'sourceLabel'>): string {
  if (sourceType === 'elle') return 'Elle girilen mizan';
  // A null or blank label is dropped by the filter, so no separator is left dangling at the end.
  return [SOURCE_NAMES.get(sourceType) ?? `Mizan (${sourceType})`, sourceLabel?.trim()]
    .filter(Boolean)
    .join(' · ');
}

function described(mizan: TrialBalanceRow) {
  const etiket = mizanKaynakEtiketi(mizan);
  return { etiket, kaynak: src('mizan', mizan.id, etiket, { table: 'trial_balances' }) };
}

/**
 * Both inner generators are run with yield*, so their pauses reach whoever drives the outer one,
 * and the summary comes back as the return value.
 */
function* totalsOf(db: Db, mizan: TrialBalanceRow) {
  return yield* mizanOzetiInSteps(yield* lineFiguresInSteps(db, mizan.id));
}

const hareket = ({ debitMinor, creditMinor }: Movements): Hareket => ({
  borcMinor: debitMinor,
  alacakMinor: creditMinor,
});
const cachedCheck = z.object({ kaynakSatirFarki: figureDtoSchema });

/**
 * Gathers both sides of the comparison of trial balance and journal. The three reasons for having
 * nothing to compare are checked first, so the line by line totals are worked out just when both
 * sides can be compared.
 */
export function* mizanYevmiyeVeri({ db, period }: Books): Steps<{
  girdi: MizanYevmiyeGirdisi;
  butunluk: YevmiyeButunlugu;
}> {
  const mizan = guncelMizan(db, period.companyId, period.id);
  const journal = getActiveJournalImport(db, period.companyId, period.id);
  // Builds the answer for a side that can't be read. The given fields are spread last and so
  // override the nulls, while importId still names the journal if there is one.
  const without = (girdi: Partial<MizanYevmiyeGirdisi>) => ({
    girdi: { mizan: null, yevmiye: null, hesaplar: [], ...girdi },
    butunluk: {
      importId: journal?.id ?? null,
      fisSayisi: 0,
      dengesizFis: 0,
      dengesizFisler: [],
      kaynakSatirFarki: null,
    },
  });
  if (!mizan) return without({ mizanYokNedeni: MIZAN_YOK_NEDENI });
  // The trial balance is still described here, but with zero sums, because its lines haven't been
  // added up at this point.
  if (!journal)
    return without({
      mizan: { ...described(mizan), borcMinor: 0, alacakMinor: 0 },
      yevmiyeYokNedeni:
        'Bu dönem için saklanmış yevmiye yok. Yevmiye, muhasebe programından aktarım sırasında saklanır; aktarım yapılınca bu karşılaştırma kendiliğinden yenilenir.',
    });
  // Debits and credits of the journal can't be held against a trial balance that carries balances
  // alone.
  if (!hasMovementTotals(db, mizan))
    return without({
      mizanYokNedeni:
        'Dönemin mizanı yalnız bakiyeleri taşıyor; borç ve alacak toplamları olan bir mizan yükleyin.',
    });

  const summary = yield* totalsOf(db, mizan);
  const { totals, mains } = keptJournalSums(db, journal);
  const ofJournal = new Map(mains.map((main) => [main.mainCode, hareket(main)]));
  const ofMizan = new Map([...summary.anaToplamlar].map(([kod, sums]) => [kod, hareket(sums)]));
  // A stored check of another shape yields null through safeParse instead of an exception. A gap
  // of zero stays zero, as ?? replaces just null and undefined.
  const rowGap =
    cachedCheck.safeParse(parseJson(journal.checkJson ?? '')).data?.kaynakSatirFarki.value ?? null;
  // The accounts are the union of both sides, sorted as text: 100 and 120 beside 120 and 600 give
  // 100, 120, 600. An account that one side lacks has undefined there, which keeps it apart from
  // an account with zero sums. The list of unbalanced vouchers is fetched just when their count
  // isn't zero.
  return {
    girdi: {
      mizan: { ...described(mizan), ...hareket(summary) },
      yevmiye: {
        ...hareket(totals),
        satir: totals.lines,
        kaynak: src('kayit', journal.id, 'Yevmiye satırları', { table: 'journal_lines' }),
      },
      hesaplar: [...new Set([...ofMizan.keys(), ...ofJournal.keys()])]
        .sort()
        .map((kod) => ({ kod, mizan: ofMizan.get(kod), yevmiye: ofJournal.get(kod) })),
    },
    butunluk: {
      importId: journal.id,
      fisSayisi: totals.vouchers,
      dengesizFis: totals.unbalancedVouchers,
      dengesizFisler: totals.unbalancedVouchers ? unbalancedVouchers(db, journal.id) : [],
      kaynakSatirFarki: rowGap === null ? null : Number(rowGap),
    },
  };
}

/**
 * Also serves as the filter in maliTabloVeri: a statement whose type has no name here is left out
 * of the comparison.
 */
const STATEMENT_NAMES: ReadonlyMap<string, string> = new Map([
  ['bilanco', 'Bilanço'],
  ['gelir_tablosu', 'Gelir tablosu'],
]);

/**
 * Pairs the statement lines of the analysis run with the net balances of the period's current
 * trial balance. runId is null when the run lookup gives 'eksik'; without a trial balance the run
 * is still named.
 */
export function* maliTabloVeri({
  db,
  period,
}: Books): Steps<{ girdi: MaliTabloGirdisi; runId: string | null }> {
  const found = runForContext(db, period.companyId, period.id);
  if (found.status === 'eksik') return { girdi: { yokNedeni: found.neden }, runId: null };
  const { run } = found;
  // This is the period's current trial balance, which may differ from the one the run was made
  // from. In that case farkliMizanNotu tells the reader, since a difference may come from that
  // alone.
  const mizan = guncelMizan(db, period.companyId, period.id);
  if (!mizan) return { girdi: { yokNedeni: MIZAN_YOK_NEDENI }, runId: run.id };

  const statements = listStatements(db, run.id).filter(({ type }) => STATEMENT_NAMES.has(type));
  // Lines are fetched per statement so that the statement's type is at hand for the label and for
  // tahmini, which can be true for the income statement alone.
  const satirlar = statements.flatMap(({ id, type }) =>
    listStatementLines(db, [id]).flatMap((line): TabloKalemi[] => {
      // A line without an amount is dropped, not taken as zero; a real zero is kept.
      if (line.amountMinor === null) return [];
      return [
        {
          kalemKodu: line.itemCode,
          hesapGrubu: line.sourceGroup,
          sentetik: line.isSynthetic,
          tahmini:
            type === 'gelir_tablosu' &&
            figureDtoSchema.safeParse(parseJson(line.figureJson)).data?.status === 'tahmini',
          tutarMinor: line.amountMinor,
          kaynak: src('tablo', line.id, `${STATEMENT_NAMES.get(type)} · ${line.label}`, {
            table: 'financial_statement_lines',
          }),
        },
      ];
    }),
  );
  // Lets the caller take control between the reading of the statement lines and the adding up of
  // the trial balance.
  yield;
  const { anaToplamlar } = yield* totalsOf(db, mizan);
  return {
    girdi: {
      satirlar,
      donemSonucuSentetik: statements.some(({ hasSyntheticPnl }) => hasSyntheticPnl),
      mizan: {
        ...described(mizan),
        netler: new Map([...anaToplamlar].map(([kod, { netMinor }]) => [kod, netMinor])),
      },
      farkliMizanNotu:
        run.trialBalanceId === mizan.id
          ? null
          : 'Analiz çalıştırması başka bir mizandan yapılmış; karşılaştırma dönemin güncel mizanıyla yapıldı. Analizi yenilerseniz fark kalkabilir.',
    },
    runId: run.id,
  };
}
