/*
 * Judges whether the cost of goods sold was booked against the period's sales and stock.
 * inventoryItem reads balances and past use of the sales, stock and cost accounts, then walks
 * through the outcomes, from contradictory or closed books to a plainly missing cost. Use matters
 * beside balance because year-end closing empties the sales and cost accounts. The cost chain and
 * the goods issued to class 7 accounts can overturn what the balances alone suggest.
 */
import { maliyetZinciriKontrol } from '#shared/analiz/tablolar/income/cost-chain.ts';
import { issuedToCosts } from '#shared/analiz/tablolar/income/issued-goods.ts';
import {
  creditSum,
  debitSum,
  groupFigure,
  isPositive,
  sumBy,
  wasUsed,
} from '#shared/analiz/tablolar/lines/group-sum.ts';
import { linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { formatTRY } from '#shared/text/display.ts';
import { CLOSING_CHECK_ACCOUNTS } from '../accounts.ts';
import { itemOf, unknownAmount } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';
import { withInterim } from '../texts.ts';

const accounts = CLOSING_CHECK_ACCOUNTS.value;
const item = itemOf('STOK_SMM');
const COUNT_STOCK =
  'Dönem sonu stok sayım tutanağını 15x bakiyeleriyle karşılaştırın; sayım farklarını 197 / 397 ile izleyin.';

/** A balance sheet alone holds a result, and nothing of what made it. */
const hasResultAlone = (lines: ChecklistInput['lines']): boolean =>
  !linesUnder(lines, ['6', '7']).length && sumBy(lines, ['590', '591'], 'alacak').found;

export function inventoryItem({ lines, uncosted }: ChecklistInput, interim: boolean): ChecklistItem {
  const sales = creditSum(lines, accounts.sales);
  const inventory = debitSum(lines, accounts.inventory);
  const cost = debitSum(lines, accounts.costOfSales);
  // Sales without a balance but with use were closed at year end, which is different from having
  // had no sales.
  const closed = !isPositive(sales) && wasUsed(lines, accounts.sales);
  // Each stock code is summed by itself so that one can't hide another. A debit of 100.000 on one
  // and a credit of 30.000 on a second would net to 70.000, whereas here the overdrawn 30.000
  // stays visible.
  const overdrawn = groupFigure(
    ...accounts.inventory.map((code) => creditSum(lines, [code])).filter(isPositive),
  );
  // Must come before the outcomes that accept a booked cost, since more goods left than came in
  // and the cost itself is in doubt.
  if (overdrawn.value?.gt(0) && (isPositive(cost) || (closed && wasUsed(lines, accounts.costOfSales))))
    return item('belirlenemedi', {
      message: `Satışların maliyeti (62x) kaydedilmiş, ancak stok hesapları (15x) ${formatTRY(overdrawn.value)} alacak bakiyesi veriyor: alınandan çok mal çıkmış görünüyor; alış kaydı eksik ya da maliyet fazla yazılmış olabilir.`,
      recommendation: COUNT_STOCK,
      evidence: overdrawn,
    });
  if (closed && wasUsed(lines, accounts.costOfSales))
    return item('yapilmis', {
      message: 'Satışların maliyeti (62x) kaydedilmiş; gelir ve maliyet hesapları dönem sonunda kapatılmış.',
      recommendation: COUNT_STOCK,
      evidence: groupFigure(inventory),
    });
  // Narrower than the next test and therefore ahead of it; otherwise a lone balance sheet would be
  // told that it had no sales.
  if (!isPositive(sales) && !closed && hasResultAlone(lines))
    return item('belirlenemedi', {
      message: 'Gelir ve gider hesapları yüklenen tabloda yok; satış ve maliyet kaydı görülemiyor.',
      recommendation: 'Dönemin gelir tablosunu ya da kapanış öncesi mizanını yükleyin.',
      evidence: groupFigure(inventory),
    });
  if (!isPositive(sales) && !closed)
    return item('uygulanmaz', {
      message: 'Mizanda brüt satış (600–602) bakiyesi yok.',
      recommendation: 'Satış oluştuğunda dönem sonunda satılan malın maliyetini kaydedin.',
      evidence: groupFigure(sales),
    });
  // Runs only if uncosted is given. An explanation from the cost chain keeps even a positive cost
  // from passing as done, and becomes the message further below if stock remains.
  const lacking = uncosted && maliyetZinciriKontrol(lines, uncosted).aralikliEnvanterAciklama;
  if (isPositive(cost) && !lacking)
    return item('yapilmis', {
      message: `Satışların maliyeti (62x) ${formatTRY(cost.value)} kaydedilmiş.`,
      recommendation: COUNT_STOCK,
      evidence: groupFigure(inventory),
      impact: { label: 'Kaydedilen satışların maliyeti', figure: groupFigure(cost) },
    });
  // Looked up only where 62x has no balance and sales are still open, to see whether goods went
  // straight to the cost accounts instead.
  const used = isPositive(cost) || closed ? null : issuedToCosts(lines);
  if (used && isPositive(inventory)) {
    const { open, isMaker, issued } = used;
    const booked = issued
      ? `Stoktan çıkan ${formatTRY(issued)} maliyet hesaplarına yazılmış`
      : 'Mizan hareketleri göstermiyor; stoktan çıkan mal maliyet hesaplarına yazılmış olabilir';
    // Done only if the issued amount is known and the company isn't a maker: a maker may still
    // have unsold finished or half-finished goods inside those costs.
    return item(issued && !isMaker ? 'yapilmis' : 'belirlenemedi', {
      message: `${booked}; 7 sınıfında yansıtma bekleyen ${formatTRY(open.value)} dönem sonucundan düşülüyor.${isMaker ? ' Satılmayan mamul ve yarı mamul ayrılmadıysa dönem kârı olduğundan düşük görünür.' : ''}`,
      recommendation: `${COUNT_STOCK} Maliyet hesaplarındaki malı 621’e ikinci kez yazmayın.`,
      evidence: groupFigure(open),
    });
  }
  // The text of the cost chain takes precedence. Closed sales have no balance to quote, so the
  // message names them without an amount. The missing cost itself can't be given before a stock
  // count.
  if (isPositive(inventory))
    return item('yapilmamis', {
      message: withInterim(
        lacking ||
          `${closed ? 'Kapatılmış satış hesapları' : `Satış ${formatTRY(sales.value)}`} ve stok ${formatTRY(inventory.value)} varken satışların maliyeti (62x) kaydı yok; dönem sonu stok sayımı ve SMM aktarımı yapılmamış görünüyor. Dönem kârı bu kayıt yapılmadan güvenilir değildir.`,
        interim,
      ),
      recommendation:
        'Dönem sonu stok sayımı yapın; satılan malın maliyetini (açılış stoku + alışlar − kapanış stoku) 621 / 620 hesabına aktarın.',
      evidence: groupFigure(inventory),
      impact: {
        label: 'Kaydedilmeyen satışların maliyeti (dönem kârını artırır)',
        figure: unknownAmount(
          'Satılan malın maliyeti dönem sonu stok sayımıyla hesaplanır; sayım yapılmadan tutar belirlenemez. Brüt kâr bu tutar kadar yüksek görünür.',
          inventory.sources,
          'dönem sonu stok sayımı',
        ),
      },
    });
  // Left for sales without a stock balance, which may simply be a service business, so no omission
  // is claimed.
  return item('belirlenemedi', {
    message:
      'Satış var, stok ve 62x maliyet kaydı yok; hizmet işletmesinde maliyetler başka gider hesaplarında izleniyor olabilir.',
    recommendation: 'Hizmet maliyetlerinin 622 veya 7’li hesaplarda izlendiğini kontrol edin.',
    evidence: groupFigure(sales),
  });
}
