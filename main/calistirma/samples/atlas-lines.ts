import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { D, ZERO } from '#shared/money/decimal.ts';

/** In lira; a credit balance is negative. */
type Account = readonly [code: string, name: string, balance: number, previous?: number];

/** The balance sheet accounts of the sample company at the end of this year and of the last. */
const BALANCE_SHEET: readonly Account[] = [
  ['100', 'Kasa', 180_000, 150_000],
  ['101', 'Alınan Çekler', 300_000],
  ['102', 'Bankalar', 2_450_000, 1_900_000],
  ['120', 'Alıcılar', 6_100_000, 5_200_000],
  ['121', 'Alacak Senetleri', 900_000, 700_000],
  ['128', 'Şüpheli Ticari Alacaklar', 250_000],
  ['129', 'Şüpheli Ticari Alacaklar Karşılığı (-)', -250_000],
  ['131', 'Ortaklardan Alacaklar', 400_000, 300_000],
  ['150', 'İlk Madde ve Malzeme', 2_700_000, 2_400_000],
  ['151', 'Yarı Mamuller', 1_100_000, 900_000],
  ['152', 'Mamuller', 3_300_000, 2_800_000],
  ['180', 'Gelecek Aylara Ait Giderler', 340_000, 300_000],
  ['190', 'Devreden KDV', 650_000, 500_000],
  ['252', 'Binalar', 9_000_000, 9_000_000],
  ['253', 'Tesis, Makine ve Cihazlar', 14_500_000, 12_800_000],
  ['254', 'Taşıtlar', 1_800_000, 1_600_000],
  ['255', 'Demirbaşlar', 950_000, 850_000],
  ['257', 'Birikmiş Amortismanlar (-)', -7_900_000, -6_600_000],
  ['260', 'Haklar', 420_000, 420_000],
  ['268', 'Birikmiş Amortismanlar (-)', -120_000, -80_000],
  ['300', 'Banka Kredileri', -3_600_000, -3_200_000],
  ['303', 'Uzun Vadeli Kredilerin Anapara Taksitleri', -1_400_000, -1_200_000],
  ['320', 'Satıcılar', -4_700_000, -4_100_000],
  ['321', 'Borç Senetleri', -800_000, -700_000],
  ['335', 'Personele Borçlar', -380_000, -340_000],
  ['340', 'Alınan Sipariş Avansları', -520_000, -450_000],
  ['360', 'Ödenecek Vergi ve Fonlar', -640_000, -560_000],
  ['361', 'Ödenecek Sosyal Güvenlik Kesintileri', -410_000, -370_000],
  ['370', 'Dönem Kârı Vergi ve Diğer Yasal Yükümlülük Karşılıkları', -520_000, -430_000],
  ['400', 'Banka Kredileri', -6_800_000, -6_900_000],
  ['472', 'Kıdem Tazminatı Karşılığı', -900_000, -800_000],
  ['500', 'Sermaye', -8_000_000, -8_000_000],
  ['540', 'Yasal Yedekler', -1_200_000, -1_050_000],
  ['570', 'Geçmiş Yıllar Kârları', -4_150_000],
];

/**
 * Has to equal the sum of INCOME: 28,000,000 of sales less 21,500,000, 2,650,000 and 800,000 of
 * costs leaves 3,050,000. If the two drift apart, the closed and the open trial balance can no
 * longer both balance.
 */
const NET_PROFIT: Account = ['590', 'Dönem Net Kârı', -3_050_000];

/** What makes up the net profit, before it is closed. */
const INCOME: readonly Account[] = [
  ['600', 'Yurt İçi Satışlar', -28_000_000, -24_000_000],
  ['621', 'Satılan Ticari Mallar Maliyeti (-)', 21_500_000, 18_600_000],
  ['632', 'Genel Yönetim Giderleri (-)', 2_650_000, 2_300_000],
  ['660', 'Kısa Vadeli Borçlanma Giderleri (-)', 800_000, 700_000],
];
/**
 * The 34 balance sheet accounts take rows 1 to 34 and the income accounts 90 to 93. The gap leaves
 * room for more accounts without two lines sharing a row number.
 */
const FIRST_INCOME_ROW = 90;
/**
 * Lies beyond the rows of the other accounts of the year before, which are numbered from 1 without
 * a gap.
 */
const RETAINED_EARNINGS_ROW = 99;

/**
 * Splits the signed balance into two sides that are never negative: -250,000 becomes a credit of
 * 250,000 with a debit of zero, and a balance of 0 leaves both sides at zero. Row numbers follow
 * the order of the accounts, starting at firstRow.
 */
const toLines = (accounts: readonly Account[], firstRow = 1): ParsedMizanLine[] =>
  accounts.map(([accountCode, accountName, balance], index) => ({
    rowNo: firstRow + index,
    accountCode,
    accountName,
    debitBalance: balance > 0 ? D(balance) : ZERO,
    creditBalance: balance < 0 ? D(-balance) : ZERO,
  }));

/** The trial balance after the year was closed. */
export const atlasMizanLines = (): ParsedMizanLine[] => toLines([...BALANCE_SHEET, NET_PROFIT]);

/** The trial balance before the income accounts were closed. */
export const atlasOpenPeriodLines = (): ParsedMizanLine[] => [
  ...toLines(BALANCE_SHEET),
  ...toLines(INCOME, FIRST_INCOME_ROW),
];

/** The same of the year before; its retained earnings are what balances it. */
export function atlasPreviousOpenPeriodLines(): ParsedMizanLine[] {
  // An account without a figure for last year is left out, while a 0 would be kept. This drops
  // 101, 128, 129 and 570, so the 570 line added below is the only one of its code.
  const accounts = [...BALANCE_SHEET, ...INCOME].flatMap(([code, name, , previous]): Account[] =>
    previous === undefined ? [] : [[code, name, previous]],
  );
  // Debits count as positive and credits as negative, so this is what the debit side has too much:
  // 2,640,000 with the present figures.
  const surplus = accounts.reduce((total, [, , balance]) => total + balance, 0);
  // The opposite sign puts the surplus on the credit side and brings the total to zero. The line
  // comes last, and a test reads it from there.
  return [
    ...toLines(accounts),
    ...toLines([['570', 'Geçmiş Yıllar Kârları', -surplus]], RETAINED_EARNINGS_ROW),
  ];
}
