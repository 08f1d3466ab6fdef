/*
 * Pins down by example how entries of a book are told apart: what is no income or cost at all,
 * what may be none and has to be asked about, what was spent at home, and which purchases may be
 * assets. The first tests expect one definite reason or null, from the words alone and then with
 * the entry's side, the kind of book and the amounts. The later ones expect only a suspicion, and
 * possibleAssets weighs an entry against the others of its book. Wanted texts stand beside near
 * misses that share their words, so a pattern made wider for one text is likely to fail on
 * another.
 */
import { expect, test } from 'vitest';
import { normalizeImportText } from '../../sheets/list-cells.ts';
import {
  homeReader,
  isSpentAtHome,
  mayBeAsset,
  mayBeUncounted,
  possibleAssets,
  uncountedBy,
  uncountedEntry,
  whyUncounted,
} from './uncounted.ts';

// Here the words alone decide, without the side or the kind of book. The null row holds the near
// misses: "Ortak Ali aldı" is a partner taking money, but "Ortak toner aldı" names a thing that
// was bought, and "Ortak Veli’ye ödenen kira" is a rent. A new word for one reason has to leave
// that row untouched.
test.each([
  [
    'stok',
    ['Dönem başı mal mevcudu', 'Dönem Başı Stok', 'DÖNEM SONU EMTİA MEVCUDU (31.12.2026)', 'Devreden stok'],
  ],
  [
    'devir',
    [
      'Devreden bakiye',
      'Önceki aydan devir',
      'Ertesi güne devreden kasa',
      'Günsonu kasa devri',
      'Gelecek yıla devir',
      'Aralığa devir',
      'Ay sonu kasa',
      '2024’ten devir',
      'Eski yönetimden devir',
      'Sonraki aya devreden',
      '2025 yılından devreden',
      'Kasa devri',
      'Açılış bakiyesi',
      'Önceki sayfadan nakil',
    ],
  ],
  [
    'aktarma',
    [
      'Kasadan bankaya yatırılan',
      'Bankadan kasaya çekilen para',
      'Kasa - banka virmanı',
      'Bankadan çekilen',
      'Ziraat Bankasına yatan',
      'Akbank’tan çekilen para',
      'İş Bankası hesabına aktarılan',
      'Banka hesabına aktarım',
      'Bankaya aktarım',
      'Banka hesabımıza yatırılan',
      'Banka hesabından çekilen',
      'İş Bankası hesabından çekilen',
      'Bankaya para yatırma',
      'Döviz bozdurma',
      'Bankaya yatırılan',
      'Vadeli hesaba aktarılan',
      'HESABIMDAN',
      'HESAPLAR ARASI VİRMAN',
      'Vadeli hesaptan dönen anapara',
      'ÖDEME - TEŞEKKÜR EDERİZ',
      'ÖNCEKİ DÖNEM ÖDEMENİZ TEŞEKKÜR EDERİZ',
    ],
  ],
  [
    'vergi',
    [
      'Kasım KDV',
      'KDV 2025/11',
      'K.D.V. ödemesi',
      'Ödenen KDV',
      '3. geçici',
      'Gelir vergisi iadesi',
      'Geçici vergi 2. dönem',
      'İndirilecek KDV %20',
      '2024 gelir vergisi 1. taksit',
      'Yıllık gelir vergisi ödemesi',
      'Mart 2025 KDV ödemesi',
      'Geçici Vergi',
    ],
  ],
  [
    'borc',
    [
      'Evden getirilen para',
      'Cebimden konulan',
      'Ortak Ali kâr payı avansı',
      'Ayrılan ortağa ödeme',
      'Çekilen (şahsi)',
      'Banka kredisi',
      'Bankadan çekilen kredi',
      'Ziraat Bankasından kredi çekildi',
      'Kredi anapara ödemesi',
      'Sermaye ilavesi',
      'Şahsi çekim',
      'Esnaf kefalet kredisi',
      'Alınan borç',
      'Ortağa ödenen kâr payı',
      'Kâr payı dağıtımı Ali',
      'Ortaklar cari hesabı',
      'Ortakların çektiği para',
      'Ortak Ali çekti',
      'Can Er, ortak çekişi',
      'Ortak Ali avans',
      'Ortak Ali aldı',
      'Ortaktan alınan',
      'Ortağın aldığı',
      'Ortakların aldıkları para',
      'Ortak Veli sermaye koydu',
      'Ortak Can sermaye',
      'Ortak Ali maaş',
      'İşletme sahibinin maaşı',
      'Ali Bey çekti',
      'Can para koydu',
      'AYŞE HANIM ÇEKTİ',
      'Mehmet kasadan çekti',
      'Ortak Veli’ye ödenen',
      'Ortak Veliye verilen',
      'ORTAK VELİ’YE ÖDENEN',
      'Ortak Ali Kaya’dan alınan',
      'Ortak’a ödenen',
      'Patron aldı',
      'Patrona verilen',
      'İşletme sahibi aldı',
      'Ev harcaması',
      'Patron çekti',
    ],
  ],
  ['zarar', ['Geçmiş Yıl Zararı', 'Geçmiş yıl zararları mahsubu', '2024 yılı zararı']],
  ['emanet', ['Verilen emanet iadesi', 'Depozito alındı', 'Kiracıdan alınan depozito']],
  [
    null,
    [
      'Sigorta zararı',
      'Ortak gider avansı',
      'Ortak toner aldı',
      'Ortak Ali benzin aldı',
      'Patron malzeme aldı',
      'Patron çay aldı',
      'İşletme sahibi çay aldı',
      'Mal sahibine verilen',
      'Dükkan sahibi aldı',
      'Dükkan sahibinin aldığı',
      'Ortağın aldığı malzeme',
      'Ev temizlik gideri',
      'Demir Ltd. banka hesabına gönderilen',
      'Patron kalem aldı',
      'Ortak Veli’ye ödenen kira',
      'Ortak elektrik ödemesi',
      'Ortak depoya ödenen',
      'Ortak Sağlık Güvenlik Birimi ödemesi',
      'Elektrikçi kablo çekti',
      'SGK çekti',
      'Satıştan kasaya koydu',
      'Müşteri para koydu',
      'Devir bedeli',
      'Ortaklık payı satışı',
      '2025 kargo',
      'Gelir yazılan depozito',
      'Emanet Çiçekçilik',
      'Depozito Cafe',
      'Kredi',
      'Kredi taksiti',
      'Kredi faizi',
      'Kredi kartı satışları',
      // A photographer's.
      'Özel çekim',
      'Gelir vergisi',
      'Gelir vergisi stopajı',
      '2025 gelir vergisi stopajı',
      '2 No.lu KDV ödemesi (sorumlu sıfatıyla)',
      'KDV beyannamesi damga vergisi',
      'Geçici vergi beyannamesi hazırlama ücreti',
      'Banka hesabına yatan satış hasılatı',
      'Banka çeki',
      // Its landlord.
      'İşyeri sahibine ödenen',
      'Banka kiralık kasa ücreti',
      'Hesaba yatırılan aidat',
      'Vadeli hesap faizi',
      'Mal alışı',
      'Dönem içi mal alışı',
      'İşyeri devir bedeli faturası',
      'Açılış organizasyonu',
      'Ocak aidatı',
      '',
    ],
  ],
])('what is %s', (what, texts) => {
  // Comparing whole lists shows every text that got a wrong reason at once, by its place in the
  // row.
  expect(texts.map(uncountedBy)).toEqual(texts.map(() => what));
});

// The same words can mean different things by side and by book. "Maaş" is a wage when it comes in
// but an ordinary cost when it goes out. Last year's receivable is 'tahakkuk' in an 'isletme'
// book, yet counts for a professional, whose income is what was collected. A payment that mixes
// VAT with withheld tax, "GİB KDV + MUHTASAR", gets no reason, though "GİB KDV" alone does.
test.each([
  ['2024 yılı alacağı tahsilatı', 'gelir', 'isletme', 'tahakkuk'],
  ['Geçen yılın borcu ödendi', 'gider', 'isletme', 'tahakkuk'],
  ['2024 yılı alacağı tahsilatı', 'gelir', 'serbest_meslek', null],
  ['Alınan sipariş avansı', 'gelir', 'isletme', 'avans'],
  ['Alınan avans', 'gelir', 'serbest_meslek', null],
  ['Gider avansı', 'gelir', 'serbest_meslek', 'muvekkil'],
  ['Dava harç ve masraf avansı', 'gelir', 'serbest_meslek', 'muvekkil'],
  ['Gider avansı', 'gelir', 'isletme', null],
  ['Vekalet ücreti avansı', 'gelir', 'serbest_meslek', null],
  ['Yetkin dosyası gider avansı', 'gelir', 'serbest_meslek', 'muvekkil'],
  ['Sarı dosyası masraf avansı', 'gider', 'serbest_meslek', 'muvekkil'],
  ['Kalan masraf avansı iadesi', 'gider', 'serbest_meslek', 'muvekkil'],
  ['Seyahat masraf avansı', 'gelir', 'serbest_meslek', null],
  ['Proje gider avansı', 'gelir', 'serbest_meslek', null],
  ['Ayhan masraf avansı', 'gider', 'serbest_meslek', null],
  ['Büro gider avansı', 'gider', 'serbest_meslek', null],
  ['Harcırah avansı', 'gider', 'serbest_meslek', null],
  ['Vergi dairesi KDV ödemesi', 'gider', 'isletme', 'vergi'],
  ['GİB KDV', 'gider', 'isletme', 'vergi'],
  ['KONAK V.D. KDV 2026/10', 'gider', 'isletme', 'vergi'],
  ['0015-KDV 202610-202610 TAHSİLAT', 'gider', 'isletme', 'vergi'],
  ['VERGİ TAHSİLATI GEÇİCİ VERGİ', 'gider', 'serbest_meslek', 'vergi'],
  ['GİB KDV + MUHTASAR', 'gider', 'isletme', null],
  ['Vergi danışmanlık KDV', 'gider', 'isletme', null],
  ['VERGİ ÖDEMESİ KDV', 'gider', 'isletme', 'vergi'],
  ['İnternet KDV', 'gider', 'isletme', null],
  ['Alacak tahsilatı hizmet bedeli', 'gelir', 'isletme', null],
  ['Çocuğun okul taksidi', 'gider', 'isletme', 'sahsi'],
  ['Çocuğun okul taksidi', 'gelir', 'isletme', null],
  ['Mart ayı emekli aylığı', 'gelir', 'isletme', 'ucret'],
  ['4A emekli maaş ödemesi', 'gelir', 'isletme', 'ucret'],
  ['Emekli maaş farkı', 'gelir', 'isletme', 'ucret'],
  ['EMEKLİ MAAŞI SGK', 'gelir', 'isletme', 'ucret'],
  ['SGK MAAŞ ÖDEMESİ', 'gelir', 'isletme', 'ucret'],
  ['Emekli maaşım Ziraat Bankası hesabıma yattı', 'gelir', 'isletme', 'ucret'],
  ['Düğün ortak çekimi ödendi', 'gelir', 'isletme', null],
  ['2024 gelir vergisi ödendi', 'gider', 'isletme', 'vergi'],
  ['Babamın emekli maaşı ve bayram ikramiyesi', 'gelir', 'isletme', 'ucret'],
  ['SGK yetim aylığı', 'gelir', 'isletme', 'ucret'],
  ['Kızımın yetim aylığı', 'gelir', 'isletme', 'ucret'],
  ['65 yaş yaşlılık aylığı', 'gelir', 'isletme', 'ucret'],
  ['Ali Yetim aylık', 'gelir', 'isletme', null],
  ['Mevcut stok alındı', 'gider', 'isletme', null],
  ['Maaş', 'gelir', 'isletme', 'ucret'],
  ['Maaş', 'gider', 'isletme', null],
  ['Maaş desteği', 'gelir', 'isletme', null],
  ['Düğün ortak çekimi', 'gelir', 'isletme', null],
  ['Ali Tan ortak çekimi', 'gider', 'isletme', 'borc'],
  ['Çocuk kitapları', 'gider', 'isletme', null],
  ['Banka hesabına yatan', 'gelir', 'serbest_meslek', null],
  ['Banka hesabına yatan', 'gider', 'isletme', 'aktarma'],
  ['Bankadan çekilen', 'gelir', 'isletme', 'aktarma'],
  ['Banka hesabından gönderilen', 'gider', 'isletme', null],
  ['Hesabıma gelen', 'gelir', 'isletme', null],
  ['KDV TAHSİLATI', 'gider', 'isletme', 'vergi'],
  ['Kasadan bankaya yatırılan', 'gelir', 'isletme', 'aktarma'],
] as const)('"%s" as %s in a book of the kind %s', (text, kind, bookType, what) => {
  expect(uncountedEntry(text, { kind, bookType })).toBe(what);
});

// Of 7,500, a withheld 1,125 is 15 percent and 1,500 is the fifth kept back from a professional's
// fee. "Ders ücreti" therefore looks like a wage at 1,125 without VAT, but not at 1,500 or once
// VAT is charged. The row with 1500.5 makes sure that half a lira over the fifth changes nothing.
test.each([
  ['Ders ücreti', 'serbest_meslek', 1125, 0, 'ucretGibi'],
  ['Huzur hakkı', 'isletme', 1125, 0, 'ucretGibi'],
  ['Ders ücreti', 'serbest_meslek', 1500, 0, null],
  ['Ders ücreti', 'serbest_meslek', 1125, 1500, null],
  ['Ek ders ücreti', 'serbest_meslek', 956, 0, 'ayri'],
  ['Mevduat faizi', 'isletme', 1125, 0, null],
  ['Mevduat faizi', 'serbest_meslek', 0, 0, 'ayri'],
  ['Hastane maaşı', 'serbest_meslek', 0, 0, 'ayri'],
  ['Hastane maaşı hesaba geçti', 'serbest_meslek', 0, 0, 'ayri'],
  // No tax is due on it.
  ['Emekli maaşı', 'serbest_meslek', 0, 0, 'ucret'],
  ['Avukatlık maaşı', 'serbest_meslek', 1500, 0, null],
  ['Ders ücreti', 'serbest_meslek', 1500.5, 0, null],
  ['Kapıcı maaşı', 'isletme', 0, 0, null],
  ['İade: toplu maaş', 'isletme', 0, 0, null],
  ['Geri gelen maaş', 'isletme', 0, 0, null],
  ['Bordro maaş hesabı', 'serbest_meslek', 0, 0, null],
  ['Emekli maaşı', 'serbest_meslek', 0, 0, 'ucret'],
] as const)('“%s” of 7.500 in a book of the kind %s with %i withheld and %i of VAT', (...of) => {
  const [description, bookType, withheld, vat, what] = of;
  // The table is in lira and the entry in minor units: 7500_00 is 750,000, and 1500.5 becomes
  // 150,050, still a whole number.
  const lira = { amountMinor: 7500_00, vatMinor: vat * 100, withholdingMinor: withheld * 100 };
  expect(whyUncounted({ kind: 'gelir', description, ...lira }, bookType)).toBe(what);
});

// An instalment pays back principal, which is no cost, so it is asked about even when its text
// says that interest is included. Interest alone, or the insurance of a loan, is not.
test('a loan’s instalment may be no cost, its interest alone is one', () => {
  const isAsked = (text: string) => mayBeUncounted(normalizeImportText(text), 'gider');
  const asked = ['Kredi taksidi', 'Kredi taksidi faiz dahil', 'Ticari kredi Ekim taksidi'];
  const others = [
    'Kredi taksidi faizi',
    'Ticari kredi Ekim 2026 faizi',
    'KREDİ TAKSİT FAİZ TAHSİLATI',
    'TÜRKİYE SİGORTA KREDİ HAYAT',
  ];
  // The filter keeps the order of the mixed list, so this one comparison proves that each wanted
  // text is caught and that none of the others is.
  expect([...asked, ...others].filter(isAsked)).toEqual(asked);
});

// Folding turns "camı" into "cami", so a window's glass and a mosque can be told apart only by the
// words around them. Shops such as "Borç Petrol" or "Taksit Mobilya" have a word of money in their
// name; withoutShops in shop-names.ts removes exactly such names, and "borc petrol" leaves only a
// space.
test('a bank’s fee with its flag and a window’s glass are costs, a debt and a mosque may be none', () => {
  const isAsked = (text: string) => mayBeUncounted(normalizeImportText(text), 'gider');
  const asked = ['Ali’ye borç', 'Yapı Kredi taksiti', 'Yapı Kredi', 'Camiye bağış', 'Cami'];
  const others = [
    'POS KOMİSYON BORÇ',
    'HESAP İŞLETİM ÜCRETİ BORÇ',
    'vitrin camı',
    'Yapı Kredi Yayınları',
    'Kredi Kayıt Bürosu',
    'Taksit Mobilya',
    'Borç Petrol',
    'Miras Antika',
  ];
  expect([...asked, ...others].filter(isAsked)).toEqual(asked);
});

// Without a code the title leaves open which tax was paid, so it has to be asked. With 0003 it is
// tax withheld from others, and the question falls away.
test('a payment to the tax office may be one’s own tax, unless its code is that of withheld ones', () => {
  const titles = ['VERGİ TAHSİLATI', 'VERGİ TAHSİLATI 0003'];
  expect(titles.map((text) => mayBeUncounted(normalizeImportText(text), 'gider'))).toEqual([true, false]);
});

// Alone, the tax is what a hotel passes on to the tax office. Written behind the stay, as in
// "Konaklama · Konaklama vergisi", it is part of a guest's bill and a cost like the stay itself.
test('the tax on a stay is no cost of the hotel, but of the guest', () => {
  const isAsked = (text: string) => mayBeUncounted(normalizeImportText(text), 'gider');
  const paid = ['KONAKLAMA VERGİSİ', 'KONAKLAMA VERGİSİ ÖDEMESİ 10/2026'];
  expect([...paid, 'Konaklama · Konaklama vergisi', 'Konaklama bedeli'].filter(isAsked)).toEqual(paid);
});

// "Altın" and "Kurban" are words for gold and a sacrifice, but also names. A word for rent in the
// same text settles that a person is meant, wherever it stands.
test('a landlord called Altın is paid a rent, and gold is no cost', () => {
  const isAsked = (text: string) => mayBeUncounted(normalizeImportText(text), 'gider');
  const gold = ['ÇEYREK ALTIN', 'ALTIN ALIMI'];
  expect([...gold, 'KİRA AYŞE ALTIN', 'ATÖLYE KİRASI RECEP ALTIN'].filter(isAsked)).toEqual(gold);
  // The sacrifice is put to isSpentAtHome and not to mayBeUncounted, as it is private spending;
  // the trap with names is the same.
  const feast = ['Kurban', 'Kurban kesimi'];
  const isPrivate = (text: string) => isSpentAtHome(normalizeImportText(text));
  expect([...feast, 'KİRA ALİ KURBAN', 'ALİ KURBAN DÜKKAN KİRASI'].filter(isPrivate)).toEqual(feast);
});

// Saving for oneself is private, while the same pension paid for staff, by automatic enrolment or
// as a deduction belongs to payroll. "Fon perde" is a curtain and no fund.
test('a private pension and shares are no cost of a business, its staff’s pension is', () => {
  // Either reader may catch such a text, so both are asked. Unlike its namesakes in the tests
  // above, this helper expects text that is already folded.
  const isAsked = (text: string) => [isSpentAtHome(text), mayBeUncounted(text, 'gider')].includes(true);
  const asked = ['BES katkı payı', 'Bireysel emeklilik ödemesi', 'Hisse senedi alımı', 'Kripto para alımı'];
  const others = [
    'Personel BES katkı payı',
    'Otomatik katılım BES ödemesi',
    'BES kesintisi',
    'Fon perde alımı',
  ];
  expect([...asked, ...others].filter((text) => isAsked(normalizeImportText(text)))).toEqual(asked);
  // On the income side the sale of a fund is one's own savings coming back. "Telefonu satış" ends
  // its first word in "fonu", so a match inside a word would be wrong here.
  const sold = ['YATIRIM FONU SATIŞ', 'PPF SATIŞ', 'Para piyasası fonu satışı'];
  const isSavings = (text: string) => mayBeUncounted(normalizeImportText(text), 'gelir');
  expect([...sold, 'Fon perde satışı', 'Telefonu satış'].filter(isSavings)).toEqual(sold);
});

// Grammar decides more than the noun: "Ev için" and "Eşime" say for whom a thing was bought, while
// "Ev tipi" and "Ev aletleri" name a kind of goods, and "Müşteri evi" is somebody else's home.
test('what is bought for one’s own home or family is told from what a business brings to homes', () => {
  const own = [
    'Ev için televizyon',
    'Eve koltuk takımı',
    'Ev mobilyası',
    'Evdeki klima',
    'Yazlığa buzdolabı',
    'Eşime telefon',
    'Kişisel bilgisayar',
  ];
  const others = [
    'Ev tipi buzdolabı',
    'Eve servis motoru',
    'Evden eve nakliyat',
    'Ev ofis için yazıcı',
    'Müşteri evi için klima',
    'Ev aletleri',
    'Yazlık elbise',
  ];
  // The reader is made from the entries of the whole book, because what a business earns with
  // changes what "ev" means in its costs. Income from repairs leaves homes private; rent from a
  // flat, below, makes them the business.
  const isOfHome = homeReader([{ kind: 'gelir', description: 'Tamir' }]);
  expect([...own, ...others].filter((text) => isOfHome(normalizeImportText(text)))).toEqual(own);
  // A landlord's homes are his business.
  expect(homeReader([{ kind: 'gelir', description: 'Daire kirası' }])('eve kombi')).toBe(false);
});

// A thing named by itself or with a word of buying may be an asset; its part, supply, repair, hire
// or use is a cost. One word can turn the answer: "Çay ocağı alımı" is a purchase and "Çay ocağı"
// alone is not, "Ford çekici" is a vehicle and "Oto çekici" a towing service.
test('a trade’s dear equipment is told from what its use costs', () => {
  // Only the copy given to mayBeAsset is folded, so the result keeps its spelling and can be
  // compared with the lists below. The 2 is a small amount beside the 130 used for vehicles in the
  // next test.
  const assets = (texts: string[]) => texts.filter((text) => mayBeAsset(normalizeImportText(text), 2));
  const bought = [
    'Araç lifti',
    'Berber koltuğu',
    'Arıza tespit cihazı',
    'Oto yıkama makinesi',
    'Zeytin yağı makinesi',
    'Saç bakım cihazı',
    'Lastik sökme makinesi',
    'Muayenehane kliması',
    'Eğitim salonu projeksiyonu',
    'Reklam ajansı bilgisayarı',
    'Kağıt kesme makinesi alımı',
    'Market rafı',
    'Kamera',
    'Çekici alımı',
    'Ford çekici',
    'Sanayi tipi dikiş makinesi',
    'Juki sanayi tipi overlok makinesi',
    'Okul servis aracı alımı',
    'Servis minibüsü alımı',
    'Kamyonet Ford Transit',
    'Buharlı ütü',
    'Meyve sebze teşhir reyonu',
    'Akülü transpalet',
    'Kırıcı delici',
    'Yeni taksi alımı',
    'Yeni araç',
    'Panelvan',
    'Masa ve sandalyeler',
    'Soğuk oda',
    'Teşhir ünitesi',
    'Çay ocağı alımı',
    'Dolap',
    'Raf sistemi',
    'Tabela',
    'Elektrikli forklift',
    'Renault Clio eğitim aracı',
    'Sürücü kursu eğitim aracı',
    'Derslik sıra ve masaları',
    'Plotter alımı',
    'Total station',
    'Muayene sedyesi',
    'Tedavi yatağı',
    'Muayene yatakları',
    'Kitaplık',
    'Yıkama koltuğu',
    'Servis tezgahı',
    'Şerit testere',
    'Klima (montaj dahil)',
    'Tedavi masası (2 adet)',
    'Lehim ve sıcak hava istasyonu',
    'Kurye motosikleti',
    'Elektrikli scooter',
  ];
  expect(assets(bought)).toEqual(bought);
  // Many of these repeat a thing from the list above with one more word, such as "Tedavi yatağı
  // örtüsü" or "Soğuk oda elektriği". They guard against a pattern that stops at the name of the
  // thing.
  const spent = [
    'Lift yağı',
    'Kurye motosikleti bakımı',
    'Motosikletli kurye',
    'Çekiliş hediyesi bisiklet',
    'Klima bakımı (montaj dahil)',
    'Masa örtüsü (2 adet)',
    'Raf etiketi',
    'Raf ömrü testi',
    'Raf bandı',
    'Yıllık bakım çamaşır makinesi',
    'Lastik sökme makinesi tamiri',
    'Muayenehane klima bakımı',
    'Temizlik makinesi kirası',
    'Yedek parça makinesi',
    'Koltuk döşeme',
    'Arıza giderimi',
    'Raf bedeli',
    'Kamera çekimi',
    'Otomobil gideri',
    'Çekici ücreti',
    'Oto çekici',
    'Kurtarıcı çekici',
    'Ankara–İstanbul çekici',
    'Öz Makine Sanayi',
    'Servis aracı lastik alımı',
    'Minibüs lastiği',
    'Kamyon mazotu',
    'Kamyon şoförü maaşı',
    'Kamyon brandası',
    '2 kamyon kum',
    'Market reyonu temizliği',
    'Minibüs motor revizyonu',
    'Matkap uçları',
    'Market reyonu bedeli',
    'Çocuk reyonu kıyafetleri',
    'Makine boyaması',
    'Terazi mühürleme',
    'Vitrin süsü',
    'Ütü bedeli',
    'Taksi ücreti',
    'Yeni araç muayenesi',
    'Masa ve sandalye kirası',
    'Soğuk oda elektriği',
    'Çay ocağı',
    'Dolap kulpu',
    'Tabela vergisi',
    'Alarm sistemi bakımı',
    'Servis minibüsü kaskosu',
    'Egzoz sistemi',
    'Eğitim aracı yakıtı',
    'Masa örtüsü',
    'Tedavi yatağı örtüsü',
    'Plotter çıktısı',
    'Kiralık total station',
    'Şofben tamiri',
    'Fuar standı',
    'Fuar ürün standı',
    'Testere bıçağı',
    'Düğün sunucusu',
    'Bulut sunucusu',
    'Benzin istasyonu',
    'Lehim istasyonu ucu',
  ];
  expect(assets(spent)).toEqual([]);
});

// A vehicle's bare name is also how its running costs are written, so here the amount has to speak
// too.
test('at a vehicle’s price its name is that of a purchase, unless it is its use', () => {
  const assets = (texts: string[], timesLimit: number) =>
    texts.filter((text) => mayBeAsset(normalizeImportText(text), timesLimit));
  const bought = [
    'Servis minibüsü',
    'Okul servisi aracı',
    'Öğrenci taşıma aracı',
    'Kullanılmış otobüs',
    'Midibüs',
    'Ford 16+1 minibüs',
    'Taksi',
    'Ticari taksi plakası',
    'Taşıt',
    'Nakliye kamyonu',
    'Ford Transit 2022 model',
    'Şirket otomobili',
    '34 ABC 123 minibüs',
  ];
  expect(assets(bought, 130)).toEqual(bought);
  // The same texts at a small multiple give nothing. In the test before, "Servis minibüsü alımı"
  // passed even at 2, because it names the purchase.
  expect(assets(bought, 5)).toEqual([]);
  // A high amount does not overrule words of use, hire or fuel. In "12 kamyon mıcır" the lorry is
  // only a measure for the gravel.
  const spent = [
    'Minibüs servisi',
    'Araç giderleri',
    'Kiralık servis aracı',
    'Servis aracı kirası',
    'Minibüs motoru',
    'Otobüs bileti',
    'Otobüs lastikleri',
    'Taşeron otobüsü',
    'Kum 10 kamyon',
    '12 kamyon mıcır',
    'Personel taşıma hizmeti',
    'Araç kaskosu',
    'Servis aracı yakıtı',
    'Taksi plakası kirası',
    'Personel taşıma minibüs',
    'Gezi otobüsü',
  ];
  expect(assets(spent, 130)).toEqual([]);
});

// A purchase happens once, a hire comes back each month. That can be seen only across entries,
// which is why possibleAssets gets them all together.
test('a vehicle that stands in three months for about the same money is hired', () => {
  // The callbacks tell an entry's category and what is to be judged of it. The entries themselves
  // come back, so their third field is enough to see which ones were kept.
  const assetsOf = (...entries: [month: string, text: string, timesLimit: number][]) =>
    possibleAssets(
      entries,
      () => ['gider'],
      ([month, text, timesLimit]) => ({ month, text, timesLimit, seller: null }),
    ).map(([, , timesLimit]) => timesLimit);
  // The amounts become 13, 14 and 15: close to each other without being equal, as a hire that
  // varies a little would be.
  const hired = ['2025-01', '2025-02', '2025-03'].map(
    (month, index) => [month, 'servis minibusu', 13 + index] as [string, string, number],
  );
  // The 160 falls in a month that already has a hired minibus, yet it is far from 13 to 15 and
  // stays a possible purchase.
  expect(assetsOf(...hired, ['2025-03', 'minibus', 160])).toEqual([160]);
  // Without January only two months are left, too few for a hire, so both entries come back.
  expect(assetsOf(...hired.slice(1))).toEqual([14, 15]);
});

// What was sold tells what was bought to be sold. Three bicycle sales make the five bicycles
// stock, while nobody bought an air conditioner from this shop, so its own may be an asset.
test('what a shop sells again and again is no asset among its goods, but its air conditioner is', () => {
  const sales = ['sehir bisikleti', 'dag bisikleti satisi', 'katlanir bisiklet'];
  // Eight plain lines of stock make the two devices a small part of ten purchases, as in a shop
  // that trades in something else.
  const goods = [
    'bisiklet 5 adet',
    'samsung klima',
    ...Array.from({ length: 8 }, () => 'lastik, fren, zincir'),
  ];
  // Whatever is found in goods counts as a purchase and anything else as a sale, so a sold text
  // must never be spelled exactly like one of the goods.
  const assetsBeside = (sold: readonly string[]) =>
    possibleAssets(
      [...sold, ...goods],
      (text) => [goods.includes(text) ? 'emtia_alis' : 'emtia_satis'],
      (text) => ({ text, timesLimit: 3, month: '2025-10', seller: null }),
    );
  expect(assetsBeside(sales)).toEqual(['samsung klima']);
  // Two sales are not yet "again and again", and the bicycles are back among the possible assets.
  expect(assetsBeside(sales.slice(1))).toEqual(['bisiklet 5 adet', 'samsung klima']);
  // The three sold air conditioners share only the word "klima", and that is enough to take out
  // the one that was bought.
  expect(assetsBeside(['split klima', 'salon tipi klima', 'klima 12000 btu'])).toEqual(['bisiklet 5 adet']);
  // A brand in common proves nothing: three sales with "samsung" leave both candidates in place.
  expect(assetsBeside(['samsung tablet', 'samsung televizyon', 'samsung buzdolabi'])).toHaveLength(2);
});

// With a single purchase and no sales to compare, only the trade can decide. A refrigerator may be
// an asset under 47.11.01 but not under 47.54.01. Under 31.09.01 the banding machine may be one
// and the kitchen cabinet not, and the same machine without a known trade is left alone.
test.each([
  ['31.09.01', 'Kenar bantlama makinesi', true],
  ['31.09.01', 'Mutfak dolabı', false],
  ['56.10.08', 'Kahve makinesi', true],
  ['47.11.01', 'Buzdolabı', true],
  ['47.54.01', 'Buzdolabı', false],
  ['46.62.02', 'Kenar bantlama makinesi', false],
  ['43.22.05', 'Klima', false],
  [null, 'Kenar bantlama makinesi', false],
])('alone among the goods of a business of the trade %s, “%s” may be an asset: %s', (nace, text, may) => {
  // Amount, month and seller are the same in each row, so a different answer can come only from
  // the trade or the text.
  const purchase = { text: normalizeImportText(text), timesLimit: 7, month: '2026-01', seller: null };
  expect(
    possibleAssets(
      [purchase],
      () => ['emtia_alis'],
      (one) => one,
      nace,
    ),
  ).toHaveLength(may ? 1 : 0);
});

// With no trade known, the mix of goods has to tell. One device beside flour may be for the
// business itself, so one purchase is kept. A telephone and a television beside cable look like
// stock, and none is.
test.each([
  [['Un', 'Ekmek fırını'], 1],
  [['Un', 'Telefon'], 1],
  [['Kablo', 'Telefon', 'Televizyon'], 0],
])('of %j, bought as goods by a business of an unknown trade, %s may be kept', (goods, kept) => {
  const purchases = goods.map((text) => ({
    text: normalizeImportText(text),
    timesLimit: 3,
    month: '2026-01',
    seller: null,
  }));
  // The last argument holds further purchases of the same business, against which the ones being
  // judged are compared; the trade before it is null on purpose.
  const assetsBeside = (bought: typeof purchases) =>
    possibleAssets(
      purchases,
      () => ['emtia_alis'],
      (one) => one,
      null,
      bought,
    );
  // With nothing else bought, the goods are judged by themselves. The second call gives the same
  // list as the further purchases, and even the rows that kept one device then keep none.
  expect(assetsBeside([])).toHaveLength(kept);
  // Who buys such things each month sells them.
  expect(assetsBeside(purchases)).toHaveLength(0);
});
