// The entries of the year's valuations: revaluation, depreciation and rediscount.
import { defined } from '../../money/defined.ts';
import { REESKONT_HESAP_TANIMLARI, REESKONT_HESAPLARI } from '../degerleme/rediscount-accounts.ts';
import { kindsOf } from '../hesap/inputs.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import { eksikTutar, farkTutar, missingOrPositive, pozitif } from '../yevmiye/amounts.ts';
import { borcAlacak, buildJournal, type JournalEntryDefinition } from '../yevmiye/build.ts';
import { chosen } from '../yevmiye/choices.ts';
import { JOURNAL_BASIS } from '../yevmiye/texts.ts';
import { bilgi, kalem } from './shared.ts';

/**
 * The facts of the revaluation that its result doesn't supply to the entries.
 */
interface Degerleme {
  yil: number;
  yilSonu: string;
  /**
   * True for the revaluation under provisional article 32, the kind that can bring a tax entry.
   */
  gecici32: boolean;
  /**
   * Only adds a warning; the entries are proposed all the same.
   */
  enflasyonDuzeltmesiVar?: boolean;
}

/**
 * Books the rise in cost and the rise in accumulated depreciation separately, both against the
 * fund account 522, so that the fund ends with the rise in net value.
 */
export function yenidenDegerlemeYevmiyesi(
  sonuc: VergiSonuc,
  { yil, yilSonu, gecici32, enflasyonDuzeltmesiVar = false }: Degerleme,
) {
  const common = { date: yilSonu, basis: JOURNAL_BASIS.yenidenDegerleme };
  const eski = kalem(sonuc, 'toplamEskiDeger', 'Toplam defter değeri');
  const yeni = kalem(sonuc, 'toplamYeniDeger', 'Toplam yeniden değerlenmiş değer');
  // Accumulated depreciation is cost less net value, taken after and before the revaluation. With
  // cost going from 1.000 to 1.500 and net value from 600 to 900, it goes from 400 to 600, a rise
  // of 200. The order of the operands matters: swapped, the amount would turn negative.
  const amortisman = farkTutar(
    'Birikmiş amortismandaki artış',
    farkTutar('Yeni birikmiş amortisman', yeni, kalem(sonuc, 'toplamYeniNetDeger', 'Toplam yeni net değer')),
    farkTutar(
      'Eski birikmiş amortisman',
      eski,
      kalem(sonuc, 'toplamEskiNetDeger', 'Toplam net defter değeri'),
    ),
  );
  const vergi = kalem(sonuc, 'odenecekVergi', 'Ödenecek vergi');
  // Built in advance but added only under gecici32, and then only if the tax is positive or
  // missing; a missing tax stays visible as a gap.
  const tax: JournalEntryDefinition = {
    ...common,
    key: 'yd-vergi',
    title: 'Yeniden değerleme vergisinin tahakkuku',
    description: 'Geçici md. 32 kapsamında hesaplanan vergi tahakkuk ettirildi.',
    assumptions: ['Bu vergi gider yazılamaz ve başka vergilerden mahsup edilemez.'],
    choices: ['ydVergiKaydi'],
    lines: (selections) => borcAlacak(chosen(selections, 'ydVergiKaydi'), '360', vergi),
  };
  return buildJournal([
    {
      ...common,
      key: 'yd-artis',
      title: 'Maliyet bedelinin yeniden değerlenmesi',
      description: `${yil} yılı yeniden değerleme oranıyla kıymetlerin maliyet bedelindeki artış özel fon hesabına alındı.`,
      assumptions: [
        'Enflasyon düzeltmesi yapılan dönemlerde (VUK mükerrer md. 298/A) yeniden değerleme yapılmaz.',
        'Kıymet listesi farklı hesap gruplarından oluşuyorsa kaydı her grup için ayrı yapın.',
      ],
      warnings: enflasyonDuzeltmesiVar
        ? [
            'Bu dönemde enflasyon düzeltmesi yapıldığı belirtildi. Enflasyon düzeltmesi yapılan hesap döneminde VUK mükerrer md. 298/Ç uyarınca yeniden değerleme yapılmaz; kaydı kullanmadan önce durumu meslek mensubunuzla değerlendirin.',
          ]
        : [],
      choices: ['mdvHesabi'],
      // In the example of 1.000 and 1.500 this credits 522 with 500.
      lines: (selections) =>
        borcAlacak(
          chosen(selections, 'mdvHesabi'),
          '522',
          farkTutar('Maliyet bedelindeki değer artışı', yeni, eski),
        ),
    },
    {
      ...common,
      key: 'yd-amortisman',
      title: 'Birikmiş amortismanların yeniden değerlenmesi',
      description: 'Birikmiş amortismanlar aynı oranla değerlendi; artış özel fon hesabından düşüldü.',
      // The 200 of the example is taken back out of 522, which leaves 300, just the rise in net
      // value from 600 to 900.
      lines: () => borcAlacak('522', '257', amortisman),
    },
    ...(gecici32 && missingOrPositive(vergi) ? [tax] : []),
  ]);
}

/**
 * The keys do double duty: amortismanYevmiyesi loops over them and also builds the names of the
 * result's facts from them, so a renamed key would no longer find its total. Two kinds share 268
 * and still get separate entries.
 */
export const BIRIKMIS_AMORTISMAN_HESABI = defined(
  { maddi: '257', gayrimaddi: '268', ozelMaliyet: '268' },
  'VUK md. 313–321 (amortisman); MSUGT: 7 sınıfı gider hesapları, 257 ve 268 Birikmiş Amortismanlar (maddi ve maddi olmayan duran varlıklar).',
  '1994-01-01',
);

/** One asset that couldn't be computed withholds the amounts of every kind. */
export function amortismanYevmiyesi(sonuc: VergiSonuc, { yil, yilSonu }: { yil: number; yilSonu: string }) {
  const { value: accounts, basis } = BIRIKMIS_AMORTISMAN_HESABI;
  const [label, reason] = [`${yil} yılı amortismanı`, 'bazı kıymetlerin amortismanı hesaplanamadı'];
  return buildJournal(
    kindsOf(accounts).flatMap((tur): JournalEntryDefinition | [] => {
      // For the kind 'maddi' this reads the fact yilAmortismani_maddi, which must be decimal text;
      // another type counts as missing.
      const total = bilgi(sonuc, `yilAmortismani_${tur}`, label, reason);
      // Tested on the sum found so far, so a kind without depreciation brings no entry even when
      // other assets failed.
      if (!pozitif(total)) return [];
      // An incomplete sum would look like a finished amount. If 800 was found but one asset
      // failed, the entry appears with the reason and without the 800.
      const tutar = sonuc.bilgiler.turToplamlariEksik ? eksikTutar(label, reason) : total;
      return {
        key: `amortisman-${tur}`,
        title: `${yil} yılı amortismanı (${accounts[tur]})`,
        description: `${yil} hesap dönemine ait amortisman ayrıldı.`,
        date: yilSonu,
        basis,
        choices: ['giderYeri'],
        lines: (selections) => borcAlacak(chosen(selections, 'giderYeri'), accounts[tur], tutar),
      };
    }),
  );
}

/**
 * Goes through the note accounts in their fixed order and gives each one that has a rediscount its
 * own entry at the valuation date.
 */
export const reeskontYevmiyesi = (sonuc: VergiSonuc, { degerlemeTarihi }: { degerlemeTarihi: string }) =>
  buildJournal(
    REESKONT_HESAPLARI.flatMap((hesap): JournalEntryDefinition | [] => {
      const { ad, yon, karsiHesap, reeskontHesabi } = REESKONT_HESAP_TANIMLARI.value[hesap];
      const fact = `reeskont_${hesap}`;
      const tutar = bilgi(sonuc, fact, `${ad} reeskontu`, 'reeskont hesaplanamadı');
      // bilgi makes an absent fact and a failed one look alike, so the key itself is tested. An
      // account not in the result is skipped, one whose value is missing still gets an entry that
      // says why, and a zero gets none.
      if (!(fact in sonuc.bilgiler) || !missingOrPositive(tutar)) return [];
      return {
        key: `reeskont-${hesap}`,
        title: `${ad} reeskontu`,
        description:
          yon === 'alacak'
            ? 'Vadesi gelmemiş alacak senetleri değerleme gününün değerine indirildi; reeskont faiz gideri yazıldı.'
            : 'Vadesi gelmemiş borç senetleri değerleme gününün değerine indirildi; reeskont faiz geliri yazıldı.',
        date: degerlemeTarihi,
        basis: REESKONT_HESAP_TANIMLARI.basis,
        assumptions: [
          'Reeskont kaydı izleyen dönemin başında ters kayıtla kapatılır (122 / 657 veya 647 / 322).',
        ],
        // Receivables and payables mirror each other: for receivables the contra account is
        // debited and the rediscount account credited, for payables the reverse. The amount stays
        // positive in both.
        lines: () =>
          yon === 'alacak'
            ? borcAlacak(karsiHesap, reeskontHesabi, tutar)
            : borcAlacak(reeskontHesabi, karsiHesap, tutar),
      };
    }),
  );
