/*
 * Tells whether the period's depreciation was booked, going from the most direct proof to the
 * least. A booked expense settles it at once; after that come the assets, the accumulated
 * depreciation and its growth since the opening balance. Each test returns, so every later one may
 * rely on what the earlier ones excluded. Missing opening lines or an unreadable growth lead to an
 * undecided item, not to a reproach.
 */
import { DEPRECIATION_OBSTACLE } from '#shared/analiz/snapshot/extended-snapshot.ts';
import { creditSum, debitSum, groupFigure, isPositive } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { estimated } from '#shared/money/figure.ts';
import { formatTRY } from '#shared/text/display.ts';
import { ACCUMULATED_DEPRECIATION, periodDepreciation } from '../../analiz/cash-flow/depreciation.ts';
import { CLOSING_CHECK_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';
import { withInterim } from '../texts.ts';

const accounts = CLOSING_CHECK_ACCOUNTS.value;
const item = itemOf('AMORTISMAN');

const COMPARE_WITH_REGISTER =
  'Dönemin amortismanını sabit kıymet listesi ve amortisman tablosuyla karşılaştırın.';

export function depreciationItem(
  { lines, openingLines, cashlessMoves }: ChecklistInput,
  interim: boolean,
): ChecklistItem {
  const assets = debitSum(lines, accounts.depreciableAssets);
  const accumulated = creditSum(lines, ACCUMULATED_DEPRECIATION);
  const expense = debitSum(lines, accounts.depreciationExpense);
  const evidence = groupFigure(assets);
  // Spread first in the outcomes that share this advice, so that each adds its own message and,
  // where it has one, an impact.
  const settled = { recommendation: COMPARE_WITH_REGISTER, evidence };
  // Shared by the two ways of finding nothing booked: no accumulated balance at all, and one that
  // hasn't grown. The amount stays unknown, since cost, useful life and method are not in a trial
  // balance; the asset lines still serve as its sources.
  const notMade = (finding: string) =>
    item('yapilmamis', {
      message: withInterim(`Amortismana tabi varlıklar ${formatTRY(assets.value)} iken ${finding}.`, interim),
      recommendation:
        'Sabit kıymet listesinden dönemin amortismanını hesaplayıp 257 / 268 / 278 hesaplarına kaydedin; ayrılmayan yılın amortismanı sonraki yıllarda ayrılamaz.',
      evidence,
      impact: {
        label: 'Ayrılmayan amortisman (dönem kârını artırır)',
        figure: unknownAmount(
          'Amortisman her kıymetin maliyeti, faydalı ömrü ve yöntemiyle hesaplanır; mizanda bu bilgi yoktur.',
          assets.sources,
          'sabit kıymet listesi',
        ),
      },
    });

  // Comes before the asset test, so a booked expense counts even where no depreciable asset has a
  // balance left.
  if (isPositive(expense))
    return item('yapilmis', {
      ...settled,
      message: `Dönemde ${formatTRY(expense.value)} amortisman gideri (796) kaydedilmiş.`,
      impact: { label: 'Dönemin amortisman gideri (796)', figure: groupFigure(expense) },
    });
  // Without this return a company that owns no depreciable assets would fall into the next test
  // and be told that its depreciation is missing.
  if (!isPositive(assets))
    return item('uygulanmaz', {
      message: 'Mizanda amortismana tabi duran varlık bakiyesi yok.',
      recommendation: 'Duran varlık edinildiğinde dönem sonunda amortismanını ayırın.',
      evidence,
    });
  if (!isPositive(accumulated)) return notMade('birikmiş amortisman (257 / 268 / 278) yok');
  // The accumulated balance also holds earlier years, so it can't show this period's share without
  // an opening balance to compare with.
  if (!openingLines)
    return item('belirlenemedi', {
      message: `Birikmiş amortisman ${formatTRY(accumulated.value)}; açılış bilançosu olmadığı için bu dönemde amortisman ayrılıp ayrılmadığı anlaşılamıyor.`,
      recommendation:
        'Önceki yıl sonu mizanını yükleyip analiz edin ya da 257 / 268 / 278 hesaplarının dönem içi hareketlerine bakın.',
      evidence,
    });

  const growth = periodDepreciation(lines, openingLines, cashlessMoves);
  // No result means that the growth can't be told, which differs from a growth of zero; zero goes
  // on to the tests below.
  if (!growth)
    return item('belirlenemedi', {
      ...settled,
      message: `Birikmiş amortisman ${formatTRY(accumulated.value)}; dönemde amortisman ayrılıp ayrılmadığı anlaşılamıyor: ${DEPRECIATION_OBSTACLE}.`,
    });
  if (isPositive(growth))
    return item('yapilmis', {
      ...settled,
      message: `Birikmiş amortismana dönemde ${formatTRY(growth.value)} eklenmiş; dönemin amortismanı ayrılmış görünüyor.`,
      impact: {
        label: 'Dönemde ayrılan amortisman',
        figure: estimated(
          growth.value,
          growth.sources,
          'Birikmiş amortismandaki artıştır; hareketleri olmayan mizanda kıymet satışları bu tutarı azaltır; yeniden değerlemenin payı tahminle çıkarıldı.',
          'para',
        ),
      },
    });
  // Assets of 500.000 with 500.000 accumulated have nothing left to write off, so a lack of growth
  // is no omission. With 450.000 accumulated the code goes on to notMade.
  if (accumulated.value.greaterThanOrEqualTo(assets.value))
    return item('uygulanmaz', {
      ...settled,
      message: `Amortismana tabi varlıkların (${formatTRY(assets.value)}) tamamı önceki yıllarda itfa edilmiş.`,
    });
  return notMade(`birikmiş amortisman (${formatTRY(accumulated.value)}) açılıştan beri değişmemiş`);
}
