// The journal's consistency with the trial balance and its cash analysis: as they are kept, or computed afresh.
import { z } from 'zod';
import { analizeKasa } from '#shared/belge/yevmiye/cash/analysis.ts';
import { denetleTutarlilik } from '#shared/belge/yevmiye/consistency.ts';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import { mizanOzetiInSteps, type TrialBalanceTotals } from '#shared/belge/yevmiye/trial-balance-totals.ts';
import {
  type CashRecord,
  type ConsistencyRecord,
  cashSchema,
  consistencySchema,
} from '#shared/contracts/belge/yevmiye-denetim.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { formatInteger } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { lineFiguresInSteps } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import { journalFigures } from '../../db/stores/belge/journal-totals.ts';

/** A kept cash analysis of another version is computed anew. */
export const KASA_MOTOR_SURUMU = '1';

const keptCashSchema = cashSchema.extend({ motorSurumu: z.literal(KASA_MOTOR_SURUMU) });

export interface JournalChecks {
  tutarlilik: ConsistencyRecord;
  kasa: CashRecord;
}

export function journalChecks(db: Db, journal: JournalImportRow): JournalChecks {
  const tutarlilik = consistencySchema.safeParse(parseJson(journal.checkJson ?? ''));
  const kasa = keptCashSchema.safeParse(parseJson(journal.kasaJson ?? ''));
  return tutarlilik.success && kasa.success
    ? { tutarlilik: tutarlilik.data, kasa: kasa.data }
    : hesaplaHepsi(db, journal);
}

type JournalFigures = ReturnType<typeof journalFigures>;

export function* mizanToplamlariInSteps(
  db: Db,
  trialBalanceId: string | null,
): Steps<TrialBalanceTotals | null> {
  const lines = trialBalanceId ? yield* lineFiguresInSteps(db, trialBalanceId) : [];
  return lines.length ? yield* mizanOzetiInSteps(lines) : null;
}
export const mizanToplamlari = (...of: Parameters<typeof mizanToplamlariInSteps>) =>
  atOnce(mizanToplamlariInSteps(...of));

/** A caller that has summed the lines or the trial balance already hands that in. */
export const hesaplaHepsi = (
  db: Db,
  journal: JournalImportRow,
  figures: JournalFigures = journalFigures(db, journal.id),
  mizan = mizanToplamlari(db, journal.trialBalanceId),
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
  return {
    ...result,
    uyarilar: [...result.uyarilar, ...(gecersizSatir > 0 ? [unread] : []), ...(kesildi ? [cut] : [])],
  };
}

const hesaplaKasa = (
  journal: JournalImportRow,
  { cashDays, largestCash, cashToPartners }: JournalFigures,
  mizan: TrialBalanceTotals | null,
): CashRecord =>
  analizeKasa({
    importId: journal.id,
    gunler: cashDays,
    enYuksek: largestCash,
    mizan,
    kasaIleOrtakFis: cashToPartners,
    acilisHaric: ruleOf(journal).openingRule === 'haric',
  });
