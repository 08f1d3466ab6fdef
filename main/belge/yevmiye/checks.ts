// The journal's consistency with the trial balance and its cash analysis: as they are kept, or computed afresh.
import { setImmediate } from 'node:timers/promises';
import { z } from 'zod';
import { analizeKasa, uygulanamazKasa } from '#shared/belge/yevmiye/cash/analysis.ts';
import { denetleTutarlilik } from '#shared/belge/yevmiye/consistency.ts';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import { mizanOzetiInSteps, type TrialBalanceTotals } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import {
  type CashRecord,
  type ConsistencyRecord,
  cashSchema,
  consistencySchema,
} from '#shared/contracts/belge/yevmiye-denetim.ts';
import { atOnce, type Steps, withPauses } from '#shared/data/steps.ts';
import { formatInteger } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { journalFiguresAside } from '../../db/check/sum-journal.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { lineFiguresInSteps } from '../../db/stores/analiz/trial-balance-steps.ts';
import type { JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import { namedBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import type { JournalFigures } from '../../db/stores/belge/journal-totals.ts';

/** A kept cash analysis of another version is computed anew. */
export const KASA_MOTOR_SURUMU = '2';

/**
 * The literal makes the version part of the parse: a kept record whose motorSurumu is '0', or that
 * has none, fails just as a malformed one does, so checksOf needs no comparison of its own.
 */
const keptCashSchema = cashSchema.extend({ motorSurumu: z.literal(KASA_MOTOR_SURUMU) });

export interface JournalChecks {
  tutarlilik: ConsistencyRecord;
  kasa: CashRecord;
}

/**
 * Told in place of the balances when the books lack an opening. Without the amount in the cash box
 * at the start, the sums of the period's lines give only changes and no daily balance.
 */
const ACILIS_FISI_YOK =
  'Dönemin açılış fişi olmadığı için kasanın günlük bakiyesi bilinmiyor. Önceki yılı senkronlayıp bu dönemi yeniden senkronlayın.';

/**
 * Takes the pair from checksOf and replaces only its cash half where the opening is missing; the
 * consistency record passes through unchanged. A cash record that is already inapplicable returns
 * early and so keeps its own reason.
 */
export async function journalChecks(
  handle: DatabaseHandle,
  journal: JournalImportRow,
): Promise<JournalChecks> {
  const checks = await checksOf(handle, journal);
  // Whether the company began with these books may be corrected later, so it isn't kept.
  if (!checks.kasa.uygulanabilir || !namedBooksLackOpening(handle.db, journal)) return checks;
  // Saved before the record is replaced: the substitute is built with no days, yet the number of
  // cash lines is known and is still shown.
  const { kasaSatirSayisi } = checks.kasa;
  const unknown = uygulanamazKasa(ACILIS_FISI_YOK, { importId: journal.id, gunler: [] });
  return { ...checks, kasa: { ...unknown, kasaSatirSayisi } };
}

/**
 * The kept records count only as a pair. If either fails its schema, both are computed from the
 * same figures, so a fresh half is never set beside a kept one. The result isn't written back
 * here.
 */
async function checksOf(handle: DatabaseHandle, journal: JournalImportRow): Promise<JournalChecks> {
  const tutarlilik = consistencySchema.safeParse(parseJson(journal.checkJson ?? ''));
  const kasa = keptCashSchema.safeParse(parseJson(journal.kasaJson ?? ''));
  if (tutarlilik.success && kasa.success) return { tutarlilik: tutarlilik.data, kasa: kasa.data };
  const figures = await journalFiguresAside(handle, journal);
  // Run in steps with setImmediate between them, so that other work of the process gets its turn
  // during a long trial balance.
  const mizan = await withPauses(mizanToplamlariInSteps(handle.db, journal.trialBalanceId), setImmediate);
  return hesaplaHepsi(journal, figures, mizan);
}

/**
 * Gives null both without a trial balance id and for one that has no lines. Callers must take null
 * as "nothing to compare with", not as totals of zero.
 */
export function* mizanToplamlariInSteps(
  db: Db,
  trialBalanceId: string | null,
): Steps<TrialBalanceTotals | null> {
  const lines = trialBalanceId ? yield* lineFiguresInSteps(db, trialBalanceId) : [];
  return lines.length ? yield* mizanOzetiInSteps(lines) : null;
}
/**
 * The same steps run through without pauses, for callers that can't await.
 */
export const mizanToplamlari = (...of: Parameters<typeof mizanToplamlariInSteps>) =>
  atOnce(mizanToplamlariInSteps(...of));

/**
 * Both records rest on one set of figures and totals, passed in by the caller; nothing is fetched
 * here.
 */
export const hesaplaHepsi = (
  journal: JournalImportRow,
  figures: JournalFigures,
  mizan: TrialBalanceTotals | null,
): JournalChecks => ({
  tutarlilik: hesaplaTutarlilik(journal, figures, mizan),
  kasa: hesaplaKasa(journal, figures, mizan),
});

function hesaplaTutarlilik(
  journal: JournalImportRow,
  { totals, mains }: JournalFigures,
  mizan: TrialBalanceTotals | null,
): ConsistencyRecord {
  const { openingRule, gecersizSatir, kaynakOzeti, kesildi } = ruleOf(journal);
  // Rows that couldn't be kept were read all the same, so they are added back: 1234 stored lines
  // and 12 invalid ones make 1246 rows read.
  const result = denetleTutarlilik({
    importId: journal.id,
    yevmiye: totals,
    anaToplamlar: mains,
    mizan,
    okunanSatir: journal.lineCount + gecersizSatir,
    // Without openings nothing before the period is read, but the source counted those rows too.
    kaynakSatir: openingRule === 'haric' ? null : (kaynakOzeti?.satir ?? null),
  });
  const unread = `${formatInteger(gecersizSatir)} fiş satırının tarihi ya da hesap kodu okunamadığı için saklanmadı ve mizana girmedi.`;
  const cut =
    'Okuma, fiş satırı sınırına ulaştığı için yarıda kesildi; yevmiye ve mizan eksik olabilir. Dönemi küçültüp yeniden alın.';
  // The order is fixed: the comparison's own warnings, then the unread rows, then the cut. The
  // text on unread rows is built even for a count of 0 but added only above it.
  return {
    ...result,
    uyarilar: [...result.uyarilar, ...(gecersizSatir > 0 ? [unread] : []), ...(kesildi ? [cut] : [])],
  };
}

/**
 * The 'haric' rule that withholds the source's row count above is passed on here too, since a
 * journal without its opening lines gives no starting balance for cash.
 */
const hesaplaKasa = (
  journal: JournalImportRow,
  { cashDays, largestCash, cashToPartners }: JournalFigures,
  mizan: TrialBalanceTotals | null,
): CashRecord =>
  analizeKasa({
    importId: journal.id,
    gunler: cashDays,
    sonGun: journal.lastDate,
    enYuksek: largestCash,
    mizan,
    kasaIleOrtakFis: cashToPartners,
    acilisHaric: ruleOf(journal).openingRule === 'haric',
  });
