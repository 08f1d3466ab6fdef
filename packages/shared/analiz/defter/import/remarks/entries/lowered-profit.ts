// Costs that lower no profit, or only over years.
import { monthOf } from '../../../../../dates/months.ts';
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { BOOK_ENTRY_KIND_DEFS } from '../../../entries.ts';
import { namesLargerVehicle } from '../../../larger-vehicles.ts';
import { namesRunningCost, possibleAssets } from '../../../uncounted.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import { type CountedList, paysTax, salesOf } from '../../judged/counted-list.ts';
import type { ToldByParty } from '../../judged/told-by-party.ts';
import { atHomeReader } from '../../judged/unsure-entries.ts';
import { partsOf } from '../../rows/parted-entries.ts';
import { assumptionOf, count, namesOfSome, type Remark, sumOfAll, warningOf } from '../remark.ts';

/**
 * Raises remarks on costs that may not lower the taxed profit, or not at once: disallowed ones,
 * vehicle tax, and purchases that look like lasting assets. The exported function first asks
 * whether the list pays tax, and without that neither search runs. Both searches compare with what
 * the book already holds, so that a matter settled there is not raised again. Texts are normalized
 * before their words are tested.
 */
const VEHICLE_TAX = /\bmtv\b|\bmotorlu tasitlar vergisi/;
const isVehicleTax = ({ description }: Pick<ImportedEntry, 'description'>) =>
  VEHICLE_TAX.test(normalizeImportText(description));

/**
 * The first group is settled by its kind alone. The second is still counted as a cost, because the
 * text cannot prove that the vehicle is a car, so larger vehicles are left out and the message
 * tells what to do otherwise. A booked vehicle tax of the same amount silences an entry, whatever
 * its day.
 */
function notDeductible({ list, entries }: CountedList): Remark[] {
  // Of what is in the book its summary tells.
  const isBooked = ({ amountMinor }: ImportedEntry) =>
    list.booked?.some((one) => one.amountMinor === amountMinor && isVehicleTax(one)) === true;
  return [
    ...assumptionOf(
      entries.filter(({ kind }) => kind === 'kkeg'),
      (some) =>
        `${count(some)} kayıt kanunen kabul edilmeyen giderdir (toplam ${sumOfAll(some)}): kârı azaltmaz, KDV’si indirilmez.`,
    ),
    ...assumptionOf(
      entries.filter(
        (entry) =>
          entry.kind === 'gider' &&
          isVehicleTax(entry) &&
          !namesLargerVehicle(entry.description) &&
          !isBooked(entry),
      ),
      (some) =>
        `MTV gider sayıldı (toplam ${sumOfAll(some)}). Otomobil ve motosikletinki kârı azaltmaz (MTVK md. 14): öyleyse kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.kkeg.label}” türüyle yeniden ekleyin.`,
    ),
  ];
}

/** Behind what a row tells, "Gider" says no more of it. */
const OF_PLAIN_COSTS = / · (?:gider|masraf|harcama)\S*$/i;

function maybeAssets(counted: CountedList, { assets }: ToldByParty): Remark[] {
  const { list, money } = counted;
  // Without a known limit the division by infinity makes each timesLimit zero. With a limit of
  // 10,000 a purchase of 15,000 gives 1.5.
  const limit = list.directLimitMinor ?? Number.POSITIVE_INFINITY;
  // A column “Raf” names what its amounts have bought.
  const entries = list.isByKinds ? counted.entries.flatMap((entry) => partsOf(list, entry)) : counted.entries;
  // Entries of a list by kinds were parted just above, so each brings its own kind; otherwise the
  // kinds are read from the entry's parts. A description that only repeats the counterparty tells
  // nothing of what was bought, so its size goes in as zero. The seller is held back where the
  // entry names a running cost. The last two arguments give the goods already booked as bought and
  // the sales listed, as things to compare with.
  const named = possibleAssets(
    entries,
    (entry) => (list.isByKinds ? [entry.kind] : partsOf(list, entry).map(({ kind }) => kind)),
    (entry) => ({
      text: list.isByKinds
        ? normalizeImportText(entry.description.replace(OF_PLAIN_COSTS, ''))
        : money.textOf(entry),
      timesLimit: entry.description === entry.counterparty ? 0 : entry.amountMinor / limit,
      month: monthOf(entry.entryDate),
      seller: namesRunningCost(entry) ? null : entry.counterparty,
    }),
    list.naceCode,
    list.booked
      ?.filter(({ kind }) => kind === 'emtia_alis')
      .map(({ description, amountMinor }) => ({
        text: normalizeImportText(description),
        timesLimit: amountMinor / limit,
      })),
    salesOf(list.listed ?? []).map(({ description, amountMinor }) => ({
      text: normalizeImportText(description),
      timesLimit: amountMinor / limit,
    })),
  );
  const isAtHome = atHomeReader(counted);
  // Amount and kind are enough here, without day or text: an asset booked at 24,000 silences each
  // entry of 24,000.
  const isBooked = ({ amountMinor }: ImportedEntry) =>
    list.booked?.some((one) => one.kind === 'demirbas' && one.amountMinor === amountMinor) === true;
  return warningOf(
    named.filter((entry) => !isAtHome(entry) && !isBooked(entry) && !assets.includes(entry)),
    (some) =>
      `${count(some)} kayıt demirbaş alımı olabilir (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Doğrudan gider yazma sınırını aşıyorsa kaydı Kayıtlar sekmesinde iptal edip “${BOOK_ENTRY_KIND_DEFS.demirbas.label}” türüyle yeniden ekleyin (VUK md. 313).`,
  );
}

export const loweredProfitRemarks = (counted: CountedList, ofParty: ToldByParty): Remark[] =>
  paysTax(counted) ? [...notDeductible(counted), ...maybeAssets(counted, ofParty)] : [];
