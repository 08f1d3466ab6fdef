// The entries of the corporate, income and provisional tax.
import type { Decimal } from '../../money/decimal.ts';
import { capitalized } from '../../text/folding.ts';
import type { VergiSonuc } from '../hesap/result.ts';
import {
  type JournalAmount,
  missingOrPositive,
  negated,
  pozitif,
  toplamTutar,
  tutarDeger,
} from '../yevmiye/amounts.ts';
import {
  alacak,
  bilgiMaddesi,
  borc,
  borcAlacak,
  buildJournal,
  type JournalEntryDefinition,
} from '../yevmiye/build.ts';
import { JOURNAL_BASIS } from '../yevmiye/texts.ts';
import { kalem } from './shared.ts';

/**
 * The year's provisional tax as a pair of entries, accrual and payment, which are proposed
 * together or not at all.
 */
export function geciciVergiMaddeleri(tutar: JournalAmount, yil: number): JournalEntryDefinition[] {
  if (!pozitif(tutar)) return [];
  // There is no date because the amount sums up several periods, each with its own accrual and
  // payment day.
  const common = { date: null, basis: JOURNAL_BASIS.geciciVergi };
  return [
    {
      ...common,
      key: 'gecici-tahakkuk',
      title: 'Geçici vergi tahakkuku (yıl toplamı)',
      description: `${yil} yılı geçici vergi beyannameleriyle tahakkuk eden vergi peşin ödenen vergiler hesabına alındı.`,
      assumptions: [
        'Geçici vergi her beyan döneminde ayrı tahakkuk ettirilip ödenir; burada yıl içinde ödenen toplam tek madde olarak gösterildi.',
      ],
      // With 30.000 paid in the year, 193 is debited and 360 credited here; the payment then
      // debits 360 and credits 102. The liability returns to zero and 30.000 stays in 193 until
      // the year-end transfer.
      lines: () => borcAlacak('193', '360', tutar),
    },
    {
      ...common,
      key: 'gecici-odeme',
      title: 'Geçici vergi ödemesi (yıl toplamı)',
      description: `${yil} yılı geçici vergileri ödendi.`,
      lines: () => borcAlacak('360', '102', tutar),
    },
  ];
}

/**
 * The three amounts must fit together: mahsupSonrasi has to equal odenecek less pesin, or the
 * closing entry doesn't balance. Nothing here checks this.
 */
interface Karsilik {
  yil: number;
  /** The last day of the fiscal year. */
  yilSonu: string;
  /** In lower case. */
  vergiAdi: string;
  basis: string;
  /**
   * The tax before prepayments are set off; the provision is booked at this full amount.
   */
  odenecek: JournalAmount;
  /**
   * Provisional tax and tax withheld at source together, as both wait in 193 until the year's end.
   */
  pesin: JournalAmount;
  /**
   * Signed: below zero it means that the prepayments exceed the tax.
   */
  mahsupSonrasi: JournalAmount;
  karsilikNotlari: readonly string[];
}

/**
 * Carries a year's tax from provision to settlement. The provision opens 370, the transfer moves
 * the prepayments from 193 to 371, and the settlement closes 370 against 371, with the rest going
 * to the bank or to a receivable. The first two are dated at year end; the last has no date
 * because it depends on the return and the payment.
 */
export function karsilikMaddeleri({
  yil,
  yilSonu: date,
  vergiAdi,
  basis,
  odenecek,
  pesin,
  mahsupSonrasi,
  karsilikNotlari,
}: Karsilik): JournalEntryDefinition[] {
  // With a tax of 100 and prepayments of 130, mahsupSonrasi is -30; negated it is 30, so this is a
  // refund. With prepayments of 60 it is 40, negated -40, and the rest is paid.
  const refund = pozitif(negated(mahsupSonrasi));
  const transfer: JournalEntryDefinition = {
    key: 'vergi-pesin',
    title: 'Peşin ödenen vergilerin 371 hesabına aktarılması',
    description:
      'Yıl içinde ödenen geçici vergi ve kesinti yoluyla ödenen vergiler dönem sonunda 371 hesabına aktarıldı.',
    date,
    basis,
    // The settlement later credits 371 with the same amount, so the account ends at zero.
    lines: () => borcAlacak('371', '193', pesin),
  };
  // The transfer is left out when nothing was prepaid but kept when the amount is missing, so that
  // the gap stays visible. The order follows the accounts: 370 and 371 must be filled before the
  // last entry closes them.
  return [
    {
      key: 'vergi-karsilik',
      title: `Dönem sonu ${vergiAdi} karşılığı`,
      description: `${yil} hesap dönemi ${vergiAdi} karşılığı ayrıldı.`,
      date,
      basis,
      assumptions: karsilikNotlari,
      lines: () => borcAlacak('691', '370', odenecek),
    },
    ...(missingOrPositive(pesin) ? [transfer] : []),
    {
      key: 'vergi-mahsup',
      title: 'Beyanname sonrası mahsup ve ödeme',
      description: refund
        ? `${capitalized(vergiAdi)} beyannamesiyle peşin ödenen vergiler mahsup edildi; aşan kısım iade veya mahsup alacağı olarak izlenir.`
        : `${capitalized(vergiAdi)} beyannamesiyle peşin ödenen vergiler mahsup edildi ve kalan vergi ödendi.`,
      date: null,
      basis,
      assumptions: [
        'Kayıt tarihi beyanname ve ödeme günüdür.',
        'Mahsup sonrası tutar eksiye düşerse fark iade veya başka vergi borçlarına mahsup alacağı olarak 136 hesabında izlenir.',
      ],
      // For a tax of 100 and prepayments of 130, 370 is debited with 100 and 136 with 30 against
      // 130 in 371. With prepayments of 60, 100 in 370 stands against 60 in 371 and 40 in 102. The
      // negation keeps the refund a positive debit instead of a negative bank line.
      lines: () =>
        refund
          ? [borc('370', odenecek), borc('136', negated(mahsupSonrasi)), alacak('371', pesin)]
          : [borc('370', odenecek), alacak('371', pesin), alacak('102', mahsupSonrasi)],
    },
  ];
}

/**
 * What the corporate and the income tax inputs have in common; the withheld tax is passed
 * separately because the two find it in different places.
 */
interface Yil {
  yil: number;
  yilSonu: string;
  odenenGeciciVergi: Decimal;
}

/**
 * Joins the provisional tax entries to the provision and settlement. The provisional ones come
 * first since they fill 193, which the year-end transfer empties.
 */
function yilMaddeleri(
  sonuc: VergiSonuc,
  { yil, yilSonu, odenenGeciciVergi }: Yil,
  kesinti: JournalAmount,
  tax: Pick<Karsilik, 'vergiAdi' | 'basis' | 'odenecek' | 'karsilikNotlari'>,
) {
  const gecici = tutarDeger(odenenGeciciVergi, 'Ödenen geçici vergi');
  // For 30.000 of provisional tax and 5.000 withheld, 35.000 leaves 193 at year end. The entries
  // above put only the 30.000 there; the withheld 5.000 is taken to be in 193 already.
  const pesin = toplamTutar('Peşin ödenen vergiler', gecici, kesinti);
  // Taken from the result and not subtracted here, so the result must have set off the same two
  // prepayments for the settlement to balance.
  const mahsupSonrasi = kalem(sonuc, 'mahsupSonrasi', 'Mahsuplar sonrası ödenecek');
  return buildJournal([
    ...geciciVergiMaddeleri(gecici, yil),
    ...karsilikMaddeleri({ ...tax, yil, yilSonu, pesin, mahsupSonrasi }),
  ]);
}

/**
 * The withheld tax comes from the input here, while the income tax reads it from the result. The
 * whole-year reduced corporate tax uses this function too, so the result must offer odenecekKv and
 * mahsupSonrasi in both cases.
 */
export const kurumlarYevmiyesi = (sonuc: VergiSonuc, girdi: Yil & { tevkifat: Decimal }) =>
  yilMaddeleri(sonuc, girdi, tutarDeger(girdi.tevkifat, 'Mahsup edilecek tevkifat'), {
    vergiAdi: 'kurumlar vergisi',
    basis: JOURNAL_BASIS.kurumlar,
    odenecek: kalem(sonuc, 'odenecekKv', 'Ödenecek kurumlar vergisi'),
    karsilikNotlari: [
      'Vergiye uyumlu mükellef indirimi (GVK mükerrer md. 121) uygulanıyorsa karşılık indirim düşülerek kaydedilir; bu hesapta indirim dikkate alınmadı.',
      'Yatırım teşvikli indirimli kurumlar vergisi varsa Yatırım Teşviki ve İndirimli KV ekranındaki öneriyle birlikte değerlendirin.',
    ],
  });

export function gelirYevmiyesi(sonuc: VergiSonuc, girdi: Yil & { ticariKazancVar: boolean }) {
  const basis = JOURNAL_BASIS.gelir;
  // Without commercial income the tax is the person's own debt, so not even the provisional tax
  // entries are proposed.
  if (!girdi.ticariKazancVar)
    return buildJournal([
      bilgiMaddesi({
        key: 'gelir-bilgi',
        title: 'Kayıt önerisi yok',
        description:
          'Beyannamede ticari kazanç kalemi olmadığı için işletme defterine yevmiye kaydı önerilmez; ücret, kira ve menkul sermaye iradı gibi kazançların vergisi mükellefin şahsi borcudur.',
        basis,
      }),
    ]);
  // This decides only whether a note is shown. The reduction is already in odenecekVergi and must
  // not be subtracted again.
  const reduced = pozitif(kalem(sonuc, 'uyumluMukellefIndirimi', 'Uyumlu mükellef indirimi'));
  return yilMaddeleri(sonuc, girdi, kalem(sonuc, 'toplamStopaj', 'Yıl içinde kesilen stopaj'), {
    vergiAdi: 'gelir vergisi',
    basis,
    odenecek: kalem(sonuc, 'odenecekVergi', 'Ödenecek gelir vergisi'),
    karsilikNotlari: [
      'Beyannamede ticari kazanç dışında kazanç da varsa vergi tutarının işletmeye ait kısmını ayırarak kaydedin.',
      ...(reduced
        ? [
            'Vergiye uyumlu mükellef indirimi (GVK mükerrer md. 121) ödenecek vergiden düşülmüş olarak karşılığa yansıtıldı.',
          ]
        : []),
    ],
  });
}

/**
 * Books a single period, unlike geciciVergiMaddeleri, which books the year's total. Using both for
 * the same payments would enter them twice.
 */
export function geciciVergiDonemYevmiyesi(sonuc: VergiSonuc, { yil }: { yil: number }) {
  const tutar = kalem(sonuc, 'odenecek', 'Ödenecek geçici vergi');
  if (!pozitif(tutar)) return [];
  // These facts can hold different types, so each is checked before use. With yil 2025 and
  // sonDonem 2 the label is '2025 yılı 2. dönem'; without a number it falls back to the year, and
  // without a text date the entries stay undated.
  const { sonDonem, sonGun } = sonuc.bilgiler;
  const label = typeof sonDonem === 'number' ? `${yil} yılı ${sonDonem}. dönem` : `${yil} yılı`;
  const common = { date: typeof sonGun === 'string' ? sonGun : null, basis: JOURNAL_BASIS.geciciVergi };
  return buildJournal([
    {
      ...common,
      key: 'gecici-donem-tahakkuk',
      title: `Geçici vergi tahakkuku (${label})`,
      description: `${label} geçici vergi beyannamesiyle tahakkuk eden vergi peşin ödenen vergiler hesabına alındı.`,
      assumptions: [
        'Kesinti yoluyla ödenen vergiler kesinti anında 193 hesabına alınmış kabul edildi; burada yalnız beyannameyle ödenecek kısım kaydedilir.',
      ],
      // 193 gathers these amounts period by period; 360 is open only until the payment entry below
      // clears it.
      lines: () => borcAlacak('193', '360', tutar),
    },
    {
      ...common,
      key: 'gecici-donem-odeme',
      title: `Geçici vergi ödemesi (${label})`,
      description: `${label} geçici vergisi ödendi.`,
      lines: () => borcAlacak('360', '102', tutar),
    },
  ]);
}

export function finansmanYevmiyesi(sonuc: VergiSonuc, { yil, yilSonu }: { yil: number; yilSonu: string }) {
  const kkeg = kalem(sonuc, 'kkeg', 'Kanunen kabul edilmeyen finansman gideri');
  const basis = JOURNAL_BASIS.finansman;
  // Only a known zero ends in an information item. A missing amount goes on to the entry, because
  // the explanations below would be untrue for it.
  if (kkeg.value?.isZero()) {
    // Zero has two causes, and the user is told which applies: the taxpayer is outside the
    // restriction, or borrowed funds don't exceed equity.
    const description = sonuc.bilgiler.kapsamDisi
      ? 'Mükellef kısıtlamanın dışında olduğu için ayrıştırma kaydı gerekmez.'
      : 'Yabancı kaynaklar öz kaynağı aşmadığı için kısıtlamaya tabi finansman gideri doğmadı; ayrıştırma kaydı gerekmez.';
    return buildJournal([bilgiMaddesi({ key: 'fgk-bilgi', title: 'Kayıt gerekmez', description, basis })]);
  }
  return buildJournal([
    {
      key: 'fgk-kkeg',
      title: 'Kısıtlanan finansman giderinin KKEG olarak izlenmesi',
      description: `${yil} yılı finansman gider kısıtlamasına isabet eden tutar kanunen kabul edilmeyen gider olarak ayrıldı.`,
      date: yilSonu,
      basis,
      assumptions: [
        'KKEG tutarı kurumlar vergisi beyannamesinde kanunen kabul edilmeyen giderler satırında matraha eklenir.',
        '689 yöntemi seçildiyse tutar 780 hesabından 689 hesabına aktarılır; gider toplamı değişmez.',
      ],
      choices: ['kkegIzleme'],
      // With 5.000 restricted, 'nazim' leaves the expense in 780 and records 5.000 in 950 and 951.
      // Otherwise 5.000 moves from 780 to 689, which changes the account but not the total
      // expense.
      lines: ({ kkegIzleme }) =>
        kkegIzleme === 'nazim' ? borcAlacak('950', '951', kkeg) : borcAlacak('689', '780', kkeg),
    },
  ]);
}

/**
 * Records the whole contribution off the balance sheet and, if there is a projection, adds the
 * first period's reduced tax and the contribution used in it. Later periods of the projection are
 * not booked.
 */
export function tesvikYevmiyesi(
  sonuc: VergiSonuc,
  { hesapDonemiYili, yilSonu }: { hesapDonemiYili: number; yilSonu: string },
) {
  const common = { date: yilSonu, basis: JOURNAL_BASIS.tesvik };
  // Undefined both when the table is absent and when it has no rows; either way the two
  // first-period entries are dropped and a note asks for the period's income.
  const first = sonuc.tablolar.find(({ key }) => key === 'projeksiyon')?.rows[0];
  // A row can exist without a usable value in a column; the reason passed here then explains the
  // missing amount.
  const cell = (key: string, label: string) =>
    tutarDeger(first?.[key], label, 'projeksiyonun ilk dönemi hesaplanamadı');
  const firstPeriod: JournalEntryDefinition[] = [
    {
      ...common,
      key: 'tesvik-kv',
      title: 'İndirimli kurumlar vergisi karşılığı (1. dönem)',
      description: `${hesapDonemiYili} hesap dönemi indirimli oranla hesaplanan kurumlar vergisi karşılığı ayrıldı.`,
      assumptions: [
        'Asgari kurumlar vergisi, geçici vergi mahsubu ve diğer kazançların vergisi bu tutara dahil değildir; Kurumlar Vergisi Hesabı ekranındaki öneriyle birlikte değerlendirin.',
      ],
      lines: () => borcAlacak('691', '370', cell('odenen', '1. dönem indirimli kurumlar vergisi')),
    },
    {
      ...common,
      key: 'tesvik-kullanilan',
      title: 'Kullanılan katkının nazım hesaptan düşülmesi (1. dönem)',
      description: 'Dönemde vergi avantajı olarak kullanılan yatırıma katkı tutarı nazım hesaptan düşüldü.',
      // The accounts are the reverse of the opening record. After 1.000.000 was recorded and
      // 200.000 used, 800.000 of the contribution remains in 900 and 901.
      lines: () => borcAlacak('901', '900', cell('kullanilan', '1. dönemde kullanılan katkı')),
    },
  ];
  return buildJournal([
    {
      ...common,
      key: 'tesvik-nazim',
      title: 'Yatırıma katkı tutarının nazım hesapta izlenmesi',
      description: 'Teşvik belgesindeki yatırıma katkı tutarı izlenmek üzere nazım hesaplara alındı.',
      assumptions: [
        'Nazım hesaplar bilanço dışıdır; kodlar örnektir ve işletmenin hesap planına göre değiştirilebilir.',
        ...(first
          ? []
          : [
              'Dönem kazançlarını girerseniz indirimli kurumlar vergisi karşılığı ve kullanılan katkının nazım hesaptan düşülmesi de önerilir.',
            ]),
      ],
      // This amount comes from the result's own items, not from the projection, so it can be
      // proposed before any income is entered.
      lines: () => borcAlacak('900', '901', kalem(sonuc, 'yatirimaKatkiTutari', 'Yatırıma katkı tutarı')),
    },
    ...(first ? firstPeriod : []),
  ]);
}
