// Money that may be another's: sold on his behalf, of another client's list, or of what an owner lets beside his business.
import { listsOfOwners } from '../../../../../sheets/list-owners.ts';
import { SALES_KINDS } from '../../../entries.ts';
import { isTenantsOwn } from '../../../landlords-costs.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import { rentsOfOwner } from '../../judged/owners-account.ts';
import { bookedReader, isSoldForOthers } from '../../judged/unclear-entries.ts';
import { namedColumns } from '../../list/book-list.ts';
import { incomeColumns } from '../../rows/parted-entries.ts';
import { paidOnWhole } from '../../rows/same-amounts.ts';
import {
  ask,
  askWhether,
  count,
  doubtOf,
  namesOfSome,
  type Remark,
  sumAndNames,
  sumOfAll,
} from '../remark.ts';
import { commissionDoubt } from '../told/commissions.ts';

/** Who sells for others earns the commission alone. */
function soldForOthers({ list, entries }: CountedList, parted: readonly ImportedEntry[]): Remark[] {
  const { rows, headerRow, mapping, kinds } = list;
  // The sum passed on, when the costs equal the income row by row. A sale of 10,000 with 10,000
  // handed over leaves nothing, which suggests that the seller was another.
  const passedOn = paidOnWhole(entries);
  // The three checks run from the widest evidence to the narrowest, and the first that finds
  // something ends the search. Once the whole list looks passed on, doubts about single entries
  // would only say the same again. "{toplam}" stays in the text for ask to fill from the sum.
  if (passedOn)
    return ask(
      namedColumns(list, [mapping.amount ?? -1, mapping.expenseAmount ?? -1]),
      'Her satırda giderler gelire eşit (toplam {toplam}): satış başkası adına yapıldıysa yalnız komisyon gelirdir.',
      'Öyleyse “Tutar” için komisyon sütununu seçip gider sütununu boş bırakın.',
      passedOn,
    );
  // A doubt that the columns raise becomes one question for the list, before any entry is looked
  // at by itself.
  const question = commissionDoubt(rows, headerRow, mapping, kinds);
  if (question) return [{ as: 'question', question }];
  // The parts are judged and not the whole rows, so the count and the sum cover only the parts
  // that look sold for others.
  return doubtOf(
    parted.filter(isSoldForOthers),
    (some) =>
      `${count(some)} kayıt başkası adına yapılan satış olabilir (toplam ${sumOfAll(some)}): ${namesOfSome(some)}. Öyleyse yalnız komisyonu gelirdir: satış yerine komisyonu yazıp, satanın aktardığı parayı silip dosyayı yeniden seçin.`,
  );
}

/** Rents that an owner has beside his business, and what his tenants pay for themselves. */
function letBeside(counted: CountedList, parted: readonly ImportedEntry[]): Remark[] {
  const { list, letting } = counted;
  const isBooked = bookedReader(list.booked ?? []);
  // Columns whose headings name what tenants pay for themselves. Without such a column no entry
  // can match below.
  const ofTenants = incomeColumns(list).filter(({ heading }) => isTenantsOwn(heading));
  // A part carries its column's heading either as its whole description or after " · ". For the
  // heading "Aidat", "Daire 3 · Aidat" matches and "Toplam Aidat" does not, so the separator has
  // to stay the same as the one the parts are written with.
  const isTenants = ({ kind, description }: ImportedEntry) =>
    SALES_KINDS.includes(kind) &&
    ofTenants.some(({ heading }) => description === heading || description.endsWith(` · ${heading}`));
  // The two questions draw on different lists: rents on the counted entries, tenants' payments on
  // the parts, as only these carry the column headings. The second is put to landlords alone and
  // leaves out what the book already holds.
  return [
    ...askWhether(
      rentsOfOwner(counted),
      (some) =>
        `${count(some)} kira bu işin geliri sayıldı ${sumAndNames(some)}. Kendi evinizin ya da dükkânınızın kirası ticari kazanç değildir, ayrı beyan edilir (GVK md. 70).`,
    ),
    ...askWhether(
      letting.isLandlord ? parted.filter((entry) => isTenants(entry) && !isBooked(entry)) : [],
      (some) =>
        `Kiracıların aidat, yakıt, elektrik ya da su için ödediği ${count(some)} tutar kira geliri sayıldı ${sumAndNames(some)}. Yönetime ya da kuruma siz aktarıyorsanız kira değildir (GVK md. 70); aktardığınızı gider de yazmayın.`,
    ),
  ];
}

/** A company's name alone may be that of a customer. */
const CLIENT = /^(?:mukellef|defter sahibi)(?: (?:adi|unvani?|adi soyadi))?$/;

/** An adviser's own fees are listed by his clients. */
const ofOtherClients = ({ list, entries }: CountedList): Remark[] =>
  listsOfOwners(list.rows, list.headerRow, list.bookType === 'serbest_meslek' ? null : CLIENT).flatMap(
    ({ name, has }) =>
      askWhether(
        entries.filter(({ rowNo }) => has(rowNo - 1)),
        (some) =>
          `Sayfada birden çok mükellefin ya da işletmenin listesi var: ${count(some)} kayıt “${name}” için (toplam ${sumOfAll(some)}). Bu defterin olmayabilir.`,
      ),
  );

/** `parted` are the entries as the book takes them. */
export const othersMoneyRemarks = (counted: CountedList, parted: readonly ImportedEntry[]): Remark[] => [
  ...soldForOthers(counted, parted),
  ...ofOtherClients(counted),
  ...letBeside(counted, parted),
];
