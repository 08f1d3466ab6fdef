/*
 * Checks how an amended legal text is found in two places: in a sentence of an amending article,
 * through cumleHedefi, and in the title of an amending document, through baslikHedefi. Both return
 * a Hedef or null, which kisa flattens to one string that a table row can hold. Sentences also
 * depend on a context, the text named before and the names learnt so far, while a title is read by
 * itself.
 */
import { expect, test } from 'vitest';
import { baslikHedefi, cumleHedefi, type Hedef } from './hedef.ts';

/**
 * Null fields drop out, so later parts move left: a communiqué without a number shows its name
 * right behind its kind. A null Hedef stays null.
 */
const kisa = (hedef: Hedef | null) =>
  hedef &&
  [hedef.tur, hedef.no, hedef.ad, hedef.tarih, hedef.rgTarihi, hedef.rgSayisi]
    .filter((part) => part !== null)
    .join(' | ');

/**
 * Differs from the texts in the rows, so "213" in a result proves the fallback, and null proves
 * that an unreadable reference blocked it.
 */
const BEFORE: Hedef = { tur: 'kanun', no: '213', ad: null, tarih: null, rgTarihi: null, rgSayisi: null };

test.each([
  ['193 sayılı Gelir Vergisi Kanununun 40 ıncı maddesi', 'kanun | 193 | Gelir Vergisi Kanunu'],
  ['193 sayılı Kanunun 40 ıncı maddesi', 'kanun | 193 | Gelir Vergisi Kanunu'],
  ['7/4/2021 tarihli ve 7326 sayılı Kanunun 1 inci maddesi', 'kanun | 7326 | 2021-04-07'],
  [
    '6183 sayılı Amme Alacaklarının Tahsil Usulü Hakkında Kanunun 48 inci maddesi',
    'kanun | 6183 | Amme Alacaklarının Tahsil Usulü Hakkında Kanun',
  ],
  [
    '4706 sayılı Hazineye Ait Taşınmaz Malların Değerlendirilmesi ve Katma Değer Vergisi Kanununda Değişiklik Yapılması Hakkında Kanunun 5 inci maddesi',
    'kanun | 4706 | Hazineye Ait Taşınmaz Malların Değerlendirilmesi ve Katma Değer Vergisi Kanununda Değişiklik Yapılması Hakkında Kanun',
  ],
  ['375 sayılı Kanun Hükmünde Kararnamenin eki', 'khk | 375'],
  ['1 sayılı Cumhurbaşkanlığı Kararnamesinin 5 inci maddesi', 'cbk | 1 | Cumhurbaşkanlığı Kararnamesi'],
  [
    '2007/13033 sayılı Bakanlar Kurulu Kararı ile yürürlüğe konulan Vergi Oranlarına İlişkin Kararın 1 inci maddesi',
    'diger | 2007/13033 | Vergi Oranlarına İlişkin Karar',
  ],
  [
    '2007/13033 sayılı Bakanlar Kurulu Kararının eki Vergi Oranlarına İlişkin Karar’ın 1 inci maddesi',
    'diger | 2007/13033 | Vergi Oranlarına İlişkin Karar',
  ],
  [
    '28/12/2019 tarihli ve 30992 sayılı (mükerrer) Resmî Gazete’de yayımlanan İthalat Denetimi Tebliği (Ürün Güvenliği ve Denetimi: 2020/1)’nin 3 üncü maddesi',
    'teblig | İthalat Denetimi Tebliği (Ürün Güvenliği ve Denetimi: 2020/1) | 2019-12-28 | 30992',
  ],
  [
    '1/2/2020 tarihli ve 31026 sayılı Resmî Gazete’de yayımlanan Örnek Tebliğ (Sayı: 2020/5)’in eki',
    'teblig | 2020/5 | Örnek Tebliğ | 2020-02-01 | 31026',
  ],
  // An earlier change is told of, the text itself is named behind it.
  ['7524 sayılı Kanunla değişik 488 sayılı Kanunun 1 inci maddesi', 'kanun | 488'],
  ['Aynı Kanunun 5 inci maddesi', 'kanun | 213'],
  // Named, but not to be read: the change is not the former law's.
  ['1/2/2020 tarihli ve 31026 sayılı Resmî Gazete’de yayımlanan listenin 488 sayılı Kanuna göre', null],
  ['3/4/1990 tarihli ve 5 sayılı Kanunun 1 inci maddesi', null],
])('"%s" amends %s', (sentence, expected) => {
  // Built anew for each row because reading a sentence writes the names it finds into the map. The
  // bare "193 sayılı Kanunun" gets its name from this entry.
  const adlar = new Map([['kanun:193', 'Gelir Vergisi Kanunu']]);
  // Without a third argument the kind is 'kanun', which may amend laws; a communiqué's kind would
  // skip them.
  expect(kisa(cumleHedefi(sentence, { hedef: BEFORE, adlar }).hedef)).toBe(expected);
});

// "(SAYI: 2019/1)" moves from the name into the number, whereas a serial number stays in the name.
// The last row is null because nothing stands before the words of amendment.
test.each([
  ['GELİR VERGİSİ KANUNUNDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN', 'diger | Gelir Vergisi Kanunu'],
  [
    'GELİR VERGİSİ GENEL TEBLİĞİ (SERİ NO: 326)’NDE DEĞİŞİKLİK YAPILMASINA DAİR TEBLİĞ (SERİ NO: 335)',
    'teblig | Gelir Vergisi Genel Tebliği (Seri No: 326)',
  ],
  [
    'ÖRNEK VE DENEME HAKKINDA TEBLİĞ (SAYI: 2019/1)’DE DEĞİŞİKLİK YAPILMASINA DAİR TEBLİĞ',
    'teblig | 2019/1 | Örnek ve Deneme Hakkında Tebliğ',
  ],
  [
    'SERBEST MUHASEBECİ MALİ MÜŞAVİRLİK VE YEMİNLİ MALİ MÜŞAVİRLİK KANUNU GENEL TEBLİĞİ (SIRA NO: 49)’NDE DEĞİŞİKLİK YAPILMASINA DAİR TEBLİĞ (SIRA NO: 51)',
    'teblig | 3568/49 | Serbest Muhasebeci Mali Müşavirlik ve Yeminli Mali Müşavirlik Kanunu Genel Tebliği (Sıra No: 49)',
  ],
  ['BAZI KANUNLARDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN', null],
  ['GELİR VERGİSİ KANUNU İLE BAZI KANUNLARDA DEĞİŞİKLİK YAPILMASINA DAİR KANUN', null],
  ['DEĞİŞİKLİK YAPILMASINA DAİR KANUN', null],
])('the title "%s" names %s', (title, expected) => {
  // A law's title gives 'diger', since 'kanun' is not among the kinds that baslikHedefi passes on
  // to the target.
  expect(kisa(baslikHedefi(title, title.endsWith('KANUN') ? 'kanun' : 'teblig'))).toBe(expected);
});
