/*
 * Calculates a year's passenger car expenses and splits them into a deductible part and a part the
 * law doesn't accept (KKEG). One VergiHesap is shared by all cars: it collects warnings, figures
 * and tables along the way and is closed at the end with bitir. Each car is worked out first,
 * giving its expenses and its own result; the totals, the expense table and the closing sentence
 * are then built from the expenses of all cars together.
 */
import { lawDayOfYear } from '../../parametre/tax-year.ts';
import { toplam } from '../hesap/arithmetic.ts';
import { VergiHesap } from '../hesap/context.ts';
import type { VergiParametreSeti } from '../hesap/reader.ts';
import { sutunlar, type VergiKalemi, type VergiSonuc, type VergiTablosu } from '../hesap/result.ts';
import { ozetCumlesi, paraHucre, tlMetni } from '../hesap/texts.ts';
import { buildJournal } from '../yevmiye/build.ts';
import type { JournalEntryProposal } from '../yevmiye/proposal.ts';
import { JOURNAL_DISCLAIMER } from '../yevmiye/texts.ts';
import { type AracBaglami, BINEK_GIDER_ADLARI, type BinekGideri } from './expense.ts';
import type { BinekArac, BinekGirdisi, BinekTercihleri, Yuvarlama } from './input.ts';
import { sahiplik } from './ownership.ts';
import { yillikGiderler } from './running-costs.ts';

/**
 * The index counts from 0 while the fallback name counts from 1, so an unnamed first car has index
 * 0 and the name "1. araç".
 */
export interface BinekAracSonucu {
  index: number;
  ad: string;
  edinme: BinekArac['edinme'];
  iktisapYili: number | null;
  iktisapAyi: number | null;
  itfaSuresi: number | null;
  sonYil: number | null;
  kistUygulandi: boolean;
  istisna: boolean;
  otvKdvTercihi: 'maliyet' | 'gider';
  ozet: VergiKalemi[];
  takvim: VergiTablosu | null;
  karsilastirma: { tablo: VergiTablosu; cumle: string } | null;
  satis: { kalemler: VergiKalemi[]; notlar: string[] } | null;
  yevmiye: JournalEntryProposal[];
}

/**
 * The journal choices and the rounding are handed back as they came in, next to the results.
 */
export interface BinekEki {
  araclar: BinekAracSonucu[];
  tercihler: BinekTercihleri;
  yuvarlama: Yuvarlama;
  yevmiyeNotu: string;
}

/**
 * Stands in for the ownership part of a car that is rented or has no acquisition price, so that
 * every result has the same fields.
 */
const NOT_OWNED = {
  iktisapYili: null,
  iktisapAyi: null,
  itfaSuresi: null,
  sonYil: null,
  kistUygulandi: false,
  ozet: [],
  takvim: null,
  karsilastirma: null,
  satis: null,
};

export function hesaplaBinekOto(
  girdi: BinekGirdisi,
  set: VergiParametreSeti,
): VergiSonuc & { binekOto: BinekEki } {
  const { yil, yuvarlama, yevmiye: tercihler } = girdi;
  const donemler = girdi.yillar.numberedFrom(yil);
  const h = new VergiHesap('binekOto', set, lawDayOfYear(donemler.yearOf(yil)));
  // Cars come before the totals because their expenses are what gets added up. The prefix opens a
  // car's warnings and ends in a colon, which aracSonucu cuts off again to get the name.
  const cars = girdi.araclar.map((arac, index) =>
    aracSonucu({ h, girdi, donemler, arac, index, prefix: `${arac.ad ?? `${index + 1}. araç`}:` }),
  );
  const giderler = cars.flatMap((car) => car.giderler.map((gider) => ({ ...gider, ad: car.sonuc.ad })));
  // Without a kind it adds up all expenses and highlights the figure; with one it takes only that
  // kind. Two expenses split 70/30 and 50/0 give 120 deductible and 30 KKEG. The sources of the
  // counted expenses go along with the sum.
  const total = (key: string, label: string, part: 'indirilebilir' | 'kkeg', tur?: BinekGideri['tur']) => {
    const counted = giderler.filter((gider) => !tur || gider.tur === tur);
    const sources = counted.flatMap((gider) => gider.sources);
    return h.para(key, label, toplam(...counted.map((gider) => gider[part])), sources, { vurgu: !tur }).value;
  };
  const indirilebilir = total('toplamIndirilebilir', 'İndirilebilir gider', 'indirilebilir');
  const kkeg = total('toplamKkeg', 'Kanunen kabul edilmeyen gider', 'kkeg');
  // These three are called for the figure they record, and their return value isn't used. They
  // break down the deductible total by kind.
  total('kiraIndirilebilir', 'İndirilebilir kira', 'indirilebilir', 'kira');
  total('cariGiderIndirilebilir', 'İndirilebilir cari gider', 'indirilebilir', 'cariGider');
  total('amortismanIndirilebilir', 'İndirilebilir amortisman', 'indirilebilir', 'amortisman');
  h.tablo({
    key: 'giderler',
    title: `${yil} yılı giderleri`,
    columns: sutunlar({
      arac: ['Araç', 'metin'],
      kalem: ['Gider', 'metin'],
      indirilebilir: ['İndirilebilir', 'para'],
      kkeg: ['KKEG', 'para'],
    }),
    rows: giderler.map((gider) => ({
      arac: gider.ad,
      kalem: BINEK_GIDER_ADLARI[gider.tur],
      indirilebilir: paraHucre(gider.indirilebilir),
      kkeg: paraHucre(gider.kkeg),
    })),
  });
  const sentence = `${yil} yılında ${cars.length} araç için indirilebilir gider ${tlMetni(indirilebilir)}, KKEG ${tlMetni(kkeg)}.`;
  const yevmiyeNotu = `Kira ve cari giderler yıl toplamıyla gösterildi; her fatura kendi tarihinde kaydedilir. ${JOURNAL_DISCLAIMER}`;
  return h.bitir(ozetCumlesi(kkeg, 'binek otomobil giderleri', sentence), {
    binekOto: { araclar: cars.map(({ sonuc }) => sonuc), tercihler, yuvarlama, yevmiyeNotu },
  });
}

function aracSonucu(car: AracBaglami): { giderler: BinekGideri[]; sonuc: BinekAracSonucu } {
  const { h, arac, index, prefix } = car;
  // Ownership needs both: a car that isn't rented and a price before tax above zero. A price of
  // zero counts as not entered.
  const bought = arac.edinme !== 'kiralama' && arac.iktisapBedeliVergisiz.greaterThan(0);
  // A plain rental passes silently. The warning is for a rental that carries a price or a sale,
  // which are ignored, and for a car that isn't rented but has no price.
  if (!bought && (arac.edinme !== 'kiralama' || arac.satis || arac.iktisapBedeliVergisiz.greaterThan(0)))
    h.uyari(
      `${prefix} ${arac.edinme === 'kiralama' ? 'kiralanan araçta iktisap ve satış bilgileri dikkate alınmaz' : 'iktisap bedeli girilmedi'}; amortisman hesaplanmadı.`,
    );
  const owned = bought ? sahiplik(car) : null;
  // Running costs are asked for every car, owned or not; only depreciation and the other ownership
  // results depend on a purchase.
  const running = yillikGiderler(car);
  // Ownership comes before running costs both in the expenses and in the journal, so the two lists
  // keep the same order.
  return {
    giderler: [...(owned?.giderler ?? []), ...running],
    sonuc: {
      index,
      ad: prefix.slice(0, -1),
      edinme: arac.edinme,
      istisna: arac.kiralamaIstisnasi,
      otvKdvTercihi: arac.otvKdvMaliyeteEklendi ? 'maliyet' : 'gider',
      ...(owned?.ek ?? NOT_OWNED),
      yevmiye: buildJournal([...(owned?.maddeler ?? []), ...running.map(({ madde }) => madde)]),
    },
  };
}
