// The journal's consistency with the trial balance and its cash analysis: as they are kept, or computed afresh.
import { z } from 'zod';
import { analizeKasa } from '#shared/belge/yevmiye/cash/analysis.ts';
import { denetleTutarlilik } from '#shared/belge/yevmiye/consistency.ts';
import { ruleOf } from '#shared/belge/yevmiye/import-rule.ts';
import {
  KASA_ANA_KODU,
  mizanOzeti,
  ORTAK_ALACAK_KODLARI,
  type TrialBalanceTotals,
} from '#shared/belge/yevmiye/trial-balance-totals.ts';
import {
  type CashRecord,
  type ConsistencyRecord,
  cashSchema,
  consistencySchema,
} from '#shared/contracts/belge/yevmiye-denetim.ts';
import { formatInteger } from '#shared/text/display.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { listTrialBalanceLines } from '../../db/stores/analiz/trial-balance-lines.ts';
import type { JournalImportRow } from '../../db/stores/belge/journal-imports.ts';
import {
  journalCounterpartDebits,
  journalDailyTotals,
  journalMainTotals,
  journalTopMovements,
  journalTrialTotals,
} from '../../db/stores/belge/journal-totals.ts';

/** A kept cash analysis of another version is computed anew. */
export const KASA_MOTOR_SURUMU = '1';
const KASA_EN_YUKSEK_HAREKET_ADEDI = 20;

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

export function hesaplaHepsi(db: Db, journal: JournalImportRow): JournalChecks {
  const lines = journal.trialBalanceId ? listTrialBalanceLines(db, journal.trialBalanceId) : [];
  const mizan = lines.length ? mizanOzeti(lines) : null;
  return { tutarlilik: hesaplaTutarlilik(db, journal, mizan), kasa: hesaplaKasa(db, journal, mizan) };
}

function hesaplaTutarlilik(
  db: Db,
  journal: JournalImportRow,
  mizan: TrialBalanceTotals | null,
): ConsistencyRecord {
  const { openingRule, gecersizSatir, kaynakOzeti, kesildi } = ruleOf(journal);
  const result = denetleTutarlilik({
    importId: journal.id,
    yevmiye: journalTrialTotals(db, journal.id),
    anaToplamlar: journalMainTotals(db, journal.id),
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

const hesaplaKasa = (db: Db, journal: JournalImportRow, mizan: TrialBalanceTotals | null): CashRecord =>
  analizeKasa({
    importId: journal.id,
    gunler: journalDailyTotals(db, journal.id, KASA_ANA_KODU),
    enYuksek: journalTopMovements(db, journal.id, KASA_ANA_KODU, KASA_EN_YUKSEK_HAREKET_ADEDI),
    mizan,
    kasaIleOrtakFis: journalCounterpartDebits(db, journal.id, KASA_ANA_KODU, ORTAK_ALACAK_KODLARI),
    acilisHaric: ruleOf(journal).openingRule === 'haric',
  });
