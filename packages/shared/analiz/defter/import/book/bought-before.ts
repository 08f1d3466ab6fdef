// A garage's list has what the parts of each job cost, and their invoices have it, too: they were bought once.
import { sumMinor } from '../../../../money/minor.ts';
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { formatMoneyMinor } from '../../../../text/display.ts';
import { SALES_KINDS } from '../../entries.ts';
import { type Doubt, plainDoubts, whetherToTake } from '../doubts.ts';
import type { RecordedDocument } from './duplicates.ts';

const GOODS = /\b(?:parca|malzeme|urun|mal|emtia|hammadde|stok)(?:si|i|nin|lar|lari|ler|leri)?\b/;
/** “Parça” beside a job's price was bought for it. */
const COST_OF_GOODS = new RegExp(
  `^(?:(?:alis|satis)\\w* )?maliyet\\w*$|${GOODS.source} (?:maliyet|gider)\\w*$|^(?:yedek )?${GOODS.source}$`,
);
const MOST_NAMED = 3;
/** What settles it for good. */
const EACH_MONTH =
  'Her ay öyleyse satış listesinin maliyet sütunu için “Sayılmaz”ı seçin: sonra yeniden sorulmaz.';

/** What was sold cost it: both stand on one row. */
function costsOfSales(entries: readonly RecordedDocument[]): RecordedDocument[] {
  const sold = new Set(
    entries.flatMap(({ kind, sourceRef }) => (sourceRef && SALES_KINDS.includes(kind) ? [sourceRef] : [])),
  );
  return entries.filter(
    ({ kind, sourceRef, description, vatMinor }) =>
      !SALES_KINDS.includes(kind) &&
      sold.has(sourceRef ?? '') &&
      !vatMinor &&
      // Beside what was done, and for which car.
      description.split(' · ').some((part) => COST_OF_GOODS.test(normalizeImportText(part))),
  );
}

const purchasesIn = (entries: readonly RecordedDocument[]): RecordedDocument[] => {
  const costs = new Set(costsOfSales(entries));
  return entries.filter(
    (entry) =>
      !costs.has(entry) &&
      entry.amountMinor > 0 &&
      (entry.kind === 'emtia_alis' ||
        (entry.kind === 'gider' && GOODS.test(normalizeImportText(entry.description)))),
  );
};

/**
 * What to ask where one list tells the purchases and another what the sold goods have cost, whichever came first. A book that
 * has both was answered.
 */
export function boughtBeforeDoubt(
  added: readonly RecordedDocument[],
  inBook: readonly RecordedDocument[],
): Doubt[] {
  const [costs, stored] = [costsOfSales(added), costsOfSales(inBook)];
  const [bought, before] = [purchasesIn(added), purchasesIn(inBook)];
  const tell = (entries: readonly RecordedDocument[]) => {
    const names = [...new Set(entries.map(({ description }) => `“${description}”`))];
    const more = names.length > MOST_NAMED ? ', …' : '';
    return `(toplam ${formatMoneyMinor(sumMinor(entries.map(({ amountMinor }) => amountMinor)))}): ${names.slice(0, MOST_NAMED).join(', ')}${more}`;
  };
  if (stored.length && before.length) return [];
  if (costs.length && before.length)
    return whetherToTake(
      costs,
      () =>
        `Satılan malın maliyeti gider sayıldı ${tell(costs)}. Bu malların alışları defterde varsa ya da sonra gelecekse iki kez sayılır ${tell(before)}.`,
    ).map((doubt) => ({ ...doubt, text: `${doubt.text} ${EACH_MONTH}` }));
  return plainDoubts(
    stored.length && bought.length
      ? [
          `Defterde satılan malın maliyeti gider sayılmış ${tell(stored)}. Bu listedeki alışlar aynı mallarınsa iki kez sayılır ${tell(bought)}. Öyleyse maliyet kayıtlarını Kayıtlar sekmesinde iptal edin. ${EACH_MONTH}`,
        ]
      : [],
  );
}
