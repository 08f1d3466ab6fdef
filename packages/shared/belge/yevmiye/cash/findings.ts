/*
 * Turns the facts of the cash walk into findings for the reader. Each check stands alone, so one
 * journal may yield several findings or an empty list, and they come in the fixed order of the
 * checks. Facts that are null or zero raise nothing. The two thresholds carry their own basis
 * text, which is passed on as the finding's ground.
 */
import type { CashRecord } from '../../../contracts/belge/yevmiye-denetim.ts';
import { defined } from '../../../money/defined.ts';
import { formatDate } from '../../../text/dates.ts';
import { formatInteger, formatMoneyMinor } from '../../../text/display.ts';
import { formatFraction } from '../../../text/numbers.ts';
import type { DayBalance } from './balance-walk.ts';

const HIGH_SHARE = defined(0.1, 'Teknik eşik: kasanın aktif toplamındaki payı.', '2026-01-01');
/**
 * In kuruş, like the amounts it is compared with: 100_000_00 is 100.000 TL.
 */
const LARGE_MOVEMENT = defined(
  100_000_00,
  'Teknik eşik: tek satırda 100.000 TL ve üzeri kasa hareketi.',
  '2026-01-01',
);

export interface CashFacts {
  negativeDays: number;
  lowest: DayBalance;
  closing: number;
  /** Of the trial balance's cash account. */
  difference: number | null;
  shareInAssets: number | null;
  largest: { txDate: string; amount: number } | null;
  partnerVouchers: { lines: number; debitMinor: number };
}

type Finding = CashRecord['bulgular'][number];

export function cashFindings(facts: CashFacts): Finding[] {
  const { negativeDays, lowest, closing, difference, shareInAssets, largest, partnerVouchers } = facts;
  const findings: Finding[] = [];
  // `lowest` is always given, also when the balance never fell below zero, so the count decides
  // and not the balance itself.
  if (negativeDays)
    findings.push({
      kod: 'KASA_EKSI_BAKIYE',
      ciddiyet: 'kritik',
      baslik: 'Kasa eksi bakiye veriyor',
      aciklama: `Kasa ${formatInteger(negativeDays)} günü eksi bakiyeyle kapattı; en düşük bakiye ${formatDate(lowest.txDate)} günü ${formatMoneyMinor(lowest.balance)}.`,
      dayanak: 'Tekdüzen Hesap Planı, 100 Kasa: hesap alacak bakiyesi vermez.',
    });
  // Skips both null, when there was nothing to compare, and 0, when both books agree. A negative
  // difference means that the journal shows less cash than the trial balance.
  if (difference)
    findings.push({
      kod: 'KASA_MIZAN_FARKI',
      ciddiyet: 'yuksek',
      baslik: 'Kasa bakiyesi mizanla tutmuyor',
      aciklama: `Yevmiyeden yürütülen kasa bakiyesi mizandakinden ${formatMoneyMinor(difference)} farklı.`,
      dayanak: 'Yevmiye ile mizanın 100 Kasa hesabının karşılaştırması.',
    });
  // The threshold itself counts: 0.1 raises the finding, 0.099 does not. A negative closing
  // balance gives a negative share and never gets here.
  if (shareInAssets !== null && shareInAssets >= HIGH_SHARE.value)
    findings.push({
      kod: 'KASA_YUKSEK_BAKIYE',
      ciddiyet: 'dikkat',
      baslik: 'Kasa bakiyesi yüksek',
      aciklama: `Kasadaki ${formatMoneyMinor(closing)}, aktif toplamının ${formatFraction(shareInAssets)} kadarı. Fiilen kasada olup olmadığını sayımla doğrulayın.`,
      dayanak: HIGH_SHARE.basis,
    });
  if (partnerVouchers.lines)
    findings.push({
      kod: 'KASA_ORTAK_ODEMESI',
      ciddiyet: 'dikkat',
      baslik: 'Kasadan ortaklara ödeme var',
      aciklama: `Kasa ile aynı fişte ortaklardan alacak hesabına ${formatInteger(partnerVouchers.lines)} borç satırı, toplam ${formatMoneyMinor(partnerVouchers.debitMinor)} yazılmış. Faiz tahakkukunu kontrol edin.`,
      dayanak: 'Kurumlar Vergisi Kanunu md. 13: transfer fiyatlandırması yoluyla örtülü kazanç dağıtımı.',
    });
  // Only the largest movement is tested, so there is one finding at most, however many lines reach
  // the threshold.
  if (largest && largest.amount >= LARGE_MOVEMENT.value)
    findings.push({
      kod: 'KASA_YUKSEK_HAREKET',
      ciddiyet: 'bilgi',
      baslik: 'Yüksek tutarlı kasa hareketi var',
      aciklama: `En büyük hareket ${formatDate(largest.txDate)} günü ${formatMoneyMinor(largest.amount)}. Yüksek tutarlı tahsilat ve ödemelerin belgesini ve ödeme yolunu kontrol edin.`,
      dayanak: LARGE_MOVEMENT.basis,
    });
  return findings;
}
