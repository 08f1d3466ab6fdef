// The entries that carry VAT: the return, a sale, a freelancer's receipt and a partner's interest.
import { formatMonth } from '../../text/dates.ts';
import { kalemOf, type VergiSonuc } from '../hesap/result.ts';
import { MAKBUZ_TUTARLARI, type MakbuzTutari } from '../kdv/makbuz.ts';
import { missingOrPositive, pozitif } from '../yevmiye/amounts.ts';
import {
  alacak,
  ayinSonGunu,
  borc,
  borcAlacak,
  buildJournal,
  type JournalEntryDefinition,
} from '../yevmiye/build.ts';
import { chosen } from '../yevmiye/choices.ts';
import { JOURNAL_BASIS } from '../yevmiye/texts.ts';
import { bilgi, kalem } from './shared.ts';

/**
 * Mode 'islem' books one sale from the seller's side; 'donem' closes a month's VAT accounts and,
 * if tax is due, pays it.
 */
export function kdvYevmiyesi(
  sonuc: VergiSonuc,
  girdi: { mod: 'donem'; donem: string } | { mod: 'islem'; hesapTarihi: string },
) {
  const basis = JOURNAL_BASIS.kdv;
  // Both modes credit or close 391 with the declared VAT, which leaves out the part that the buyer
  // withholds.
  const beyan = kalem(sonuc, 'beyanEdilenHesaplananKdv', 'Beyan edilen hesaplanan KDV');
  if (girdi.mod === 'islem')
    return buildJournal([
      {
        key: 'kdv-satis',
        title: 'Satışın kaydı',
        description: 'Satış ve satıcının beyan edeceği KDV kaydedildi.',
        date: girdi.hesapTarihi,
        basis,
        assumptions: [
          'Kayıt satıcı içindir. Alıcı KDV’nin tamamını 191 hesabına, tevkif ettiği kısmı 360 hesabına yazar.',
        ],
        // For a base of 1.000 and VAT of 200, half of it withheld, the buyer owes the seller
        // 1.100: that debit equals 1.000 of revenue plus the 100 that the seller declares.
        lines: () => [
          borc('120', kalem(sonuc, 'saticiyaOdenecek', 'Satıcıya ödenecek')),
          alacak('600', kalem(sonuc, 'matrah', 'Matrah')),
          alacak('391', beyan),
        ],
      },
    ]);
  const month = formatMonth(girdi.donem);
  const odenecek = kalem(sonuc, 'odenecekKdv', 'Ödenecek KDV');
  // The item is looked up first because not each result has it; calling kalem at once would put a
  // line for deferred VAT into returns that have none.
  const deferred = kalemOf(sonuc, 'tecilEdilecekKdv')
    ? [alacak('192', kalem(sonuc, 'tecilEdilecekKdv', 'Tecil edilecek KDV'), 'Tecil edilecek')]
    : [];
  // Undated, as the day of payment isn't known from the return; the accrual is dated to the
  // month's last day.
  const payment: JournalEntryDefinition = {
    key: 'kdv-odeme',
    title: `KDV ödemesi (${month})`,
    description: `${month} dönemi KDV’si ödendi.`,
    date: null,
    basis,
    lines: () => borcAlacak('360', '102', odenecek),
  };
  return buildJournal([
    {
      key: 'kdv-tahakkuk',
      title: `KDV tahakkuku (${month})`,
      description: `${month} döneminin hesaplanan ve indirilecek KDV hesapları kapatıldı.`,
      date: ayinSonGunu(girdi.donem),
      basis,
      assumptions: [
        '391 hesabında alıcıların tevkif ettiği kısım düşülmüş KDV’nin, 191 hesabında sorumlu sıfatıyla ödenen KDV’nin de bulunduğu kabul edildi.',
      ],
      // Two cases show the balance. Declared VAT of 300 equals 180 deductible, 20 brought forward
      // and 100 payable. Declared VAT of 100 with 150 deductible and 20 brought forward leaves
      // nothing payable, and 70 is carried over on the debit side. 190 can stand on both sides, so
      // the notes tell the old balance from the new one.
      lines: () => [
        borc('391', beyan),
        borc('190', kalem(sonuc, 'sonrakiDonemeDevreden', 'Sonraki döneme devreden KDV'), 'Sonraki döneme'),
        alacak('191', kalem(sonuc, 'indirilecekKdv', 'İndirilecek KDV')),
        alacak('190', kalem(sonuc, 'oncekiDonemDevreden', 'Önceki dönemden devreden KDV'), 'Önceki dönemden'),
        ...deferred,
        alacak('360', odenecek),
      ],
    },
    ...(pozitif(odenecek) ? [payment] : []),
  ]);
}

/** A receipt that the user issued is his fee, not his expense: only those that he received are booked. */
export function makbuzYevmiyesi(sonuc: VergiSonuc, { hesapTarihi }: { hesapTarihi: string }) {
  // Stops when the count of received receipts is zero or absent.
  if (!sonuc.bilgiler.alinanSayisi) return [];
  // The received receipts' sums are facts with the prefix alinan_, and one key gives both the fact
  // and its label. A rate missing from the parameters leaves the amount missing, with that reason.
  const received = (key: MakbuzTutari) =>
    bilgi(sonuc, `alinan_${key}`, MAKBUZ_TUTARLARI[key], 'gerekli oran Parametreler defterinde yok');
  // Fetched ahead of the entry because it also decides whether the account for withheld VAT is
  // offered as a choice; a missing amount still offers it.
  const withheld = received('tevkifEdilenKdv');
  return buildJournal([
    {
      key: 'makbuz',
      title: 'Serbest meslek makbuzunun kaydı',
      description:
        'Serbest meslek hizmeti gider yazıldı; stopaj ve varsa tevkif edilen KDV beyan edilmek üzere ayrıldı.',
      date: hesapTarihi,
      basis: JOURNAL_BASIS.makbuz,
      assumptions: [
        'Serbest meslek kazancında tahsil esası geçerlidir; kayıt makbuzun düzenlendiği ödeme tarihinde yapılır.',
        'Stopaj ve tevkif edilen KDV muhtasar ve 2 No.lu KDV beyannamesiyle beyan edilip ödenir.',
      ],
      choices: [
        'giderYeri',
        'smmKarsiHesap',
        ...(missingOrPositive(withheld) ? ['kdvTevkifatHesabi' as const] : []),
      ],
      // With a gross fee of 1.000, VAT of 200, income tax withheld of 200 and VAT withheld of 100,
      // the debits are 1.200 and the credits 200, 100 and 900. The payable total must therefore be
      // net of both withholdings.
      lines: (selections) => [
        borc(chosen(selections, 'giderYeri'), received('brut')),
        borc('191', received('hesaplananKdv')),
        alacak('360', received('stopaj'), 'Gelir vergisi stopajı'),
        alacak(chosen(selections, 'kdvTevkifatHesabi'), withheld, 'Tevkif edilen KDV'),
        alacak(chosen(selections, 'smmKarsiHesap'), received('odenecekToplam')),
      ],
    },
  ]);
}

/**
 * A yon other than 'ortaklardanAlacak' is treated as a debt to the partners, because yon is plain
 * text and the second branch is the fallback.
 */
export function adatYevmiyesi(sonuc: VergiSonuc, { yon, tarih }: { yon: string; tarih: string }) {
  const faiz = kalem(sonuc, 'toplamFaiz', 'Emsal faiz');
  const kdv = kalem(sonuc, 'hesaplananKdv', 'Faiz üzerinden hesaplanan KDV');
  // Must equal interest plus VAT, since it stands alone against the two in either branch.
  const fatura = kalem(sonuc, 'faturaToplami', 'Fatura toplamı');
  const common = { date: tarih, basis: JOURNAL_BASIS.adat };
  return buildJournal([
    yon === 'ortaklardanAlacak'
      ? {
          ...common,
          key: 'adat-alacak',
          title: 'Ortaklara faiz faturası',
          description: 'Ortaklardan alacak bakiyesi üzerinden hesaplanan emsal faiz ortağa faturalandı.',
          assumptions: [
            'Faiz faturası ortağa düzenlenir; emsal faiz uygulanmazsa transfer fiyatlandırması yoluyla örtülü kazanç dağıtımı riski doğar.',
          ],
          // For interest of 1.000 and VAT of 200 the partner owes 1.200 in 131, matched by income
          // of 1.000 and VAT of 200.
          lines: () => [borc('131', fatura), alacak('642', faiz), alacak('391', kdv)],
        }
      : {
          ...common,
          key: 'adat-borc',
          title: 'Ortaklara borç faizinin kaydı',
          description: 'Ortaklara borç bakiyesi üzerinden hesaplanan faiz gider olarak kaydedildi.',
          assumptions: [
            'Faiz ancak ortak fatura veya belge düzenlerse gider yazılır; KDV satırı ortağın düzenlediği faturada KDV varsa geçerlidir.',
            'Gerçek kişi ortağa ödenen faizde stopaj yükümlülüğünü ve örtülü sermaye hükümlerini (KVK md. 12) değerlendirin.',
          ],
          // The mirror image: the same 1.000 becomes an expense, the 200 deductible VAT, and 1.200
          // is owed to the partner in 331.
          lines: () => [borc('780', faiz), borc('191', kdv), alacak('331', fatura)],
        },
  ]);
}
