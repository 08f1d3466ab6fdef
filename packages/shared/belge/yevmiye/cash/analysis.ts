// The daily walk of the cash account (100 Kasa) through a stored journal.
import type { CashRecord } from '../../../contracts/belge/yevmiye-denetim.ts';
import { toRatio } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { toFigureDto } from '../../../wire/figure-dto.ts';
import { journalFigures, moneyText } from '../figures.ts';
import type { Movements, TrialBalanceTotals } from '../trial-balance-totals.ts';
import {
  type CashDay,
  type DayBalance,
  extremeDay,
  isNegativeDay,
  monthsOf,
  walkBalance,
} from './balance-walk.ts';
import { cashFindings } from './findings.ts';

interface CashMovement extends Movements {
  txDate: string;
  voucherNo: string | null;
  description: string | null;
}

/**
 * What the analysis needs of one journal, already summed per day. The amounts are whole kuruş, as
 * the partner vouchers and the trial balance are set beside them without conversion.
 */
export interface CashInput {
  importId: string;
  /**
   * Must be in date order: the walk carries the balance from one entry to the next and does not
   * sort. An empty list makes the analysis inapplicable.
   */
  gunler: readonly CashDay[];
  /** The journal's last day. */
  sonGun?: string | null;
  /** The largest first. */
  enYuksek: readonly CashMovement[];
  /**
   * Null without a trial balance. Then the difference, the share in assets and the partner
   * receivable are reported as missing, while the rest of the analysis still runs.
   */
  mizan: Pick<TrialBalanceTotals, 'kasaBakiyesi' | 'aktifToplami' | 'ortakAlacak'> | null;
  /** Debits of partner accounts on vouchers that also touch the cash account. */
  kasaIleOrtakFis: { lines: number; debitMinor: number };
  /** Opening lines are not part of the journal, so no balance can be told. */
  acilisHaric: boolean;
}

const HAREKET_YOK = 'Yevmiyede kasa (100) hesabının hareketi yok.';
const ACILIS_YOK =
  'Açılış kayıtları aktarım dışında bırakıldığı için kasanın günlük bakiyesi hesaplanamadı. Yevmiyeyi açılış kayıtlarıyla yeniden alın.';
/**
 * Caps only the listed days, not their count: with 101 negative days 100 are listed, the figure
 * says 101 and `eksiGunlerKesildi` is true. With exactly 100 it stays false.
 */
const LISTED_NEGATIVE_DAYS = 100;
const LIMITS = [
  'Bakiye gün sonunda hesaplanır; gün içindeki eksi bakiye görünmez.',
  'Eksi bakiye, kasaya para girene kadar, en çok yevmiyenin son gününe kadar her gün sayılır.',
];

/**
 * Gives the same result for the input days and for the walked ones, because the days that the walk
 * adds between movements have 0 lines.
 */
const lineCount = (days: readonly CashDay[]) => days.reduce((sum, { lines }) => sum + lines, 0);

/** The analysis of a journal on which it can't run: its figures wait for information and are never zero. */
export function uygulanamazKasa(
  neden: string,
  { importId, gunler }: Pick<CashInput, 'importId' | 'gunler'>,
): CashRecord {
  const { sources, count } = journalFigures(importId);
  // One missing figure, with the reason in it, stands for whatever depends on the balance. The
  // number of cash lines is still told, as it needs no balance.
  const unknown = toFigureDto(missing(neden, sources));
  return {
    uygulanabilir: false,
    neden,
    kasaSatirSayisi: toFigureDto(count(lineCount(gunler))),
    hareketGunSayisi: unknown,
    eksiBakiyeGunSayisi: unknown,
    enDusukBakiye: unknown,
    enDusukBakiyeTarihi: null,
    enYuksekBakiye: unknown,
    enYuksekBakiyeTarihi: null,
    yilSonuBakiyesi: unknown,
    yevmiyeMizanFarki: unknown,
    aktifOrani: unknown,
    ortakAlacakBakiyesi: unknown,
    kasaIleOrtakFisTutari: unknown,
    kasaIleOrtakFisAdedi: unknown,
    eksiGunler: [],
    eksiGunlerKesildi: false,
    aylar: [],
    enYuksek: [],
    bulgular: [],
    sinirlar: [],
  };
}

export function analizeKasa(input: CashInput): CashRecord {
  // Without `sonGun` a negative balance after the last movement is not followed further, so only
  // the day of that movement counts as negative.
  const days = walkBalance(input.gunler, input.sonGun);
  const [lowest, highest, last] = [extremeDay(days, 1), extremeDay(days, -1), days.at(-1)];
  // The walk is empty only when there are no cash days. This comes before the check of the opening
  // lines, so a journal without cash movements gets that reason even if its opening was left out.
  if (!lowest || !highest || !last) return uygulanamazKasa(HAREKET_YOK, input);
  // The walk starts from 0, so without the opening lines each balance would be off by the opening
  // amount.
  if (input.acilisHaric) return uygulanamazKasa(ACILIS_YOK, input);
  return cashRecord(input, days, { lowest, highest, closing: last.balance });
}

interface Turns {
  lowest: DayBalance;
  highest: DayBalance;
  closing: number;
}

function cashRecord(input: CashInput, days: readonly DayBalance[], turns: Turns): CashRecord {
  const { importId, enYuksek, mizan, kasaIleOrtakFis } = input;
  const { lowest, highest, closing } = turns;
  const { sources, amount, count } = journalFigures(importId);
  // Shows a value that depends on the trial balance, or a missing figure that names what was not
  // found. Only null counts as missing; a 0 is shown as a real figure.
  const ofMizan = (value: number | null, show: (known: number) => Figure, what: string) =>
    toFigureDto(value === null ? missing(`Mizanda ${what} bulunamadı.`, sources, [what]) : show(value));
  const cash = mizan?.kasaBakiyesi ?? null;
  const assets = mizan?.aktifToplami ?? 0;
  // Journal minus trial balance: 1.500 TL walked against 1.200 TL gives 300 TL. Null means that
  // nothing could be compared, 0 that both agree.
  const difference = cash === null ? null : closing - cash;
  // A missing or zero asset total leaves the share unknown instead of dividing by zero. A closing
  // balance of 50.000 TL in assets of 400.000 TL gives 0.125.
  const share = assets > 0 ? closing / assets : null;
  // Includes the days without movements on which the account stayed below zero, so its length
  // counts calendar days, not days with entries.
  const negative = days.filter(isNegativeDay);
  // Relies on the order of the input. With an empty list it is undefined, and no large movement is
  // reported.
  const [top] = enYuksek;
  return {
    uygulanabilir: true,
    neden: null,
    kasaSatirSayisi: toFigureDto(count(lineCount(days))),
    hareketGunSayisi: toFigureDto(count(input.gunler.length)),
    eksiBakiyeGunSayisi: toFigureDto(count(negative.length)),
    enDusukBakiye: toFigureDto(amount(lowest.balance)),
    enDusukBakiyeTarihi: lowest.txDate,
    enYuksekBakiye: toFigureDto(amount(highest.balance)),
    enYuksekBakiyeTarihi: highest.txDate,
    yilSonuBakiyesi: toFigureDto(amount(closing)),
    yevmiyeMizanFarki: ofMizan(difference, amount, 'kasa hesabı'),
    aktifOrani: ofMizan(
      share,
      (known) => figure(toRatio(known), sources, { unit: 'yuzde' }),
      'aktif toplamı',
    ),
    ortakAlacakBakiyesi: ofMizan(mizan?.ortakAlacak ?? null, amount, 'ortaklardan alacak hesabı'),
    kasaIleOrtakFisTutari: toFigureDto(amount(kasaIleOrtakFis.debitMinor)),
    kasaIleOrtakFisAdedi: toFigureDto(count(kasaIleOrtakFis.lines)),
    eksiGunler: negative
      .slice(0, LISTED_NEGATIVE_DAYS)
      .map(({ txDate, balance }) => ({ tarih: txDate, bakiye: moneyText(balance) })),
    eksiGunlerKesildi: negative.length > LISTED_NEGATIVE_DAYS,
    aylar: monthsOf(days).map(({ month, lines, ...sums }) => ({
      ay: month,
      borc: moneyText(sums.debitMinor),
      alacak: moneyText(sums.creditMinor),
      hareketSayisi: lines,
      aySonuBakiye: moneyText(sums.closing),
      enDusukBakiye: moneyText(sums.lowest),
      eksiGunSayisi: sums.negativeDays,
    })),
    enYuksek: enYuksek.map(({ txDate, voucherNo, description, debitMinor, creditMinor }) => ({
      tarih: txDate,
      fisNo: voucherNo,
      aciklama: description,
      borc: moneyText(debitMinor),
      alacak: moneyText(creditMinor),
    })),
    bulgular: cashFindings({
      negativeDays: negative.length,
      lowest,
      closing,
      difference,
      shareInAssets: share,
      largest: top ? { txDate: top.txDate, amount: Math.max(top.debitMinor, top.creditMinor) } : null,
      partnerVouchers: kasaIleOrtakFis,
    }),
    sinirlar: LIMITS,
  };
}
