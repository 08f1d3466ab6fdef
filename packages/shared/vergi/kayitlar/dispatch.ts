/*
 * Turns the result of a tax calculation into suggested journal entries by handing it to the
 * builder that fits the tool. The company's kind of books is tested first, because books without a
 * journal get one explanatory item whatever the tool was. After that the tool name selects the
 * case and with it the shape of the input, and the case adds what the builder can't find in that
 * input, such as the fiscal year's closing date. Nothing is calculated anew here: the amounts come
 * from the result, and a tool with nothing to book gives an empty list.
 */
import { type BookType, bookTypeSentence, isBalanceSheetBook } from '../../sirket/companies/book-types.ts';
import type { FiscalYears } from '../../sirket/periods/fiscal-year.ts';
import { inLira } from '../hesap/inputs.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import type { VergiHesapIstegi } from '../requests.ts';
import { bilgiMaddesi, buildJournal } from '../yevmiye/build.ts';
import type { JournalEntryProposal } from '../yevmiye/proposal.ts';
import { damgaYevmiyesi, mtvYevmiyesi } from './duties.ts';
import {
  finansmanYevmiyesi,
  geciciVergiDonemYevmiyesi,
  gelirYevmiyesi,
  kurumlarYevmiyesi,
  tesvikYevmiyesi,
} from './income-taxes.ts';
import { amortismanYevmiyesi, reeskontYevmiyesi, yenidenDegerlemeYevmiyesi } from './valuation.ts';
import { adatYevmiyesi, kdvYevmiyesi, makbuzYevmiyesi } from './vat.ts';

const withoutJournal = (defter: BookType): JournalEntryProposal[] =>
  buildJournal([
    bilgiMaddesi({
      key: 'yevmiye-yok',
      title: 'Kayıt önerisi yok',
      description: `${bookTypeSentence(defter)} Yevmiye defteri olmadığı için hesaplara kayıt önerilmez.`,
      basis: 'VUK md. 176 ve 210.',
    }),
  ]);

/** The suggested entries of a tool's result, in a company's fiscal years and its kind of books. */
export function vergiYevmiyesi(
  { arac, girdi }: VergiHesapIstegi,
  sonuc: VergiSonuc,
  yillar: FiscalYears,
  defter: BookType,
): JournalEntryProposal[] {
  // This must come before the switch: the builders below choose accounts without looking at the
  // kind of books.
  if (!isBalanceSheetBook(defter)) return withoutJournal(defter);
  const tarih = sonuc.asOf;
  // The closing date is looked up in the company's own fiscal years, not assumed to be 31
  // December, and only the cases that book at year end ask for it.
  const yilSonu = (yil: number) => yillar.numberedFrom(yil).yearOf(yil).endDate;
  switch (arac) {
    case 'kurumlar':
      return kurumlarYevmiyesi(sonuc, { ...inLira(girdi), yilSonu: yilSonu(girdi.yil) });
    case 'gelir':
      return gelirYevmiyesi(sonuc, {
        ...inLira(girdi),
        yilSonu: yilSonu(girdi.yil),
        ticariKazancVar: girdi.kalemler.some(({ tur }) => tur === 'ticari'),
      });
    case 'kdv':
      return kdvYevmiyesi(sonuc, girdi);
    case 'damga':
      return damgaYevmiyesi(sonuc, girdi);
    case 'mtv': {
      // A vehicle that is registered within the year owes nothing before.
      const { tur, tescilTarihi } = girdi;
      // The later of the two dates wins. With a result as of 2025-01-31 and a registration on
      // 2025-05-10 the entry is dated 2025-05-10; without a registration date it keeps 2025-01-31.
      // The dates are compared as text, which needs the year-month-day form.
      return mtvYevmiyesi(sonuc, { tur, tarih: tescilTarihi && tescilTarihi > tarih ? tescilTarihi : tarih });
    }
    case 'yenidenDegerleme':
      return yenidenDegerlemeYevmiyesi(sonuc, {
        ...girdi,
        yilSonu: yilSonu(girdi.yil),
        gecici32: girdi.tur === 'gecici32',
      });
    case 'finansman':
      return finansmanYevmiyesi(sonuc, { ...girdi, yilSonu: yilSonu(girdi.yil) });
    case 'tesvik':
      return tesvikYevmiyesi(sonuc, { ...girdi, yilSonu: yilSonu(girdi.hesapDonemiYili) });
    case 'makbuz':
      return makbuzYevmiyesi(sonuc, girdi);
    case 'adat':
      return adatYevmiyesi(sonuc, { yon: girdi.yon, tarih });
    case 'geciciVergi':
      return geciciVergiDonemYevmiyesi(sonuc, girdi);
    case 'amortisman':
      return amortismanYevmiyesi(sonuc, { ...girdi, yilSonu: yilSonu(girdi.yil) });
    case 'reeskont':
      return reeskontYevmiyesi(sonuc, girdi);
    // Only a period equal to the year's own text counts as the whole year: with yil 2025, '2025'
    // gives the corporate tax entries and any other text gives none.
    case 'indirimliKv':
      // A quarter's tax is booked by the provisional tax tool; it must not be proposed twice.
      return girdi.donem === String(girdi.yil)
        ? kurumlarYevmiyesi(sonuc, {
            ...inLira(girdi.kurumlar),
            yil: girdi.yil,
            yilSonu: yilSonu(girdi.yil),
          })
        : [];
    // The passenger cars carry their entries each with its own car.
    case 'binekOto':
    case 'kdvIade':
    case 'transferFiyat':
      return [];
  }
}
