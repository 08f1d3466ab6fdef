import { OF_PARTNERS } from '../analiz/accounts/current-accounts.ts';
import type { CashFlowClassCode } from '../analiz/tablolar/cash-flow-classes.ts';
import { defined } from '../money/defined.ts';
import { isTaxPayment } from '../parametre/payment-title.ts';
import { isDeferredTax } from '../parametre/tax-deadline.ts';
import { foldText } from '../text/folding.ts';
import { withShortGrantors } from '../text/grantor-names.ts';
import { namesCard, PAYS_CARD } from './ekstre/card-money.ts';
import { isWithPrincipal, withoutInterestTax } from './ekstre/interest.ts';
import { namesAnybody } from './ekstre/matching/named-party.ts';
import { withoutExchange } from './ekstre/own-transfers.ts';
import { directionOf, type FlowClassSource, type MoneyDirection } from './ekstre/vocabulary.ts';

interface KeywordRule {
  flowClass: CashFlowClassCode;
  direction: MoneyDirection | 'her';
  /** Folded, as the texts are with which they are compared. */
  keywords: readonly string[];
}

const row = (
  flowClass: CashFlowClassCode,
  direction: KeywordRule['direction'],
  keywords: string,
): KeywordRule => ({ flowClass, direction, keywords: keywords.split(', ') });

/** How banks name a term deposit. */
export const DEPOSIT_WORDS =
  'vadeli hes, vadeli mevduat, vadeli hs, vadeli tl, vadeli usd, vadeli eur, vadeli doviz hes, vadeli acil, vadeli kapa, vadeli donus, vadeli anapara, vdl, katilma hesa, katilim hesa, kur korumali, kkm';

/** The first row that fits decides: a bank's charge on a tax payment is a charge, interest on a loan is interest. */
export const FLOW_CLASS_KEYWORD_RULES = defined<readonly KeywordRule[]>(
  [
    // A company's own partners get dividends and bring capital; the other way round it is a partner itself.
    row('DIGER', 'giris', 'kar payi dagitim, kar dagitim, kar payi avans, temettu'),
    // A company that is wound up gives its partners what is left.
    row('ORTAK', 'cikis', 'tasfiye pay, kar payi avans'),
    row(
      'YATIRIM',
      'her',
      'bagli ortaklik satis, bagli ortaklik alim, bagli ortaklik hisse, bagli ortaklik pay',
    ),
    row(
      'YATIRIM',
      'cikis',
      'sermaye taahhut, sermaye taahhud, sermaye artir, sermaye odeme, sermaye katilim',
    ),
    row('KREDI_ANAPARA', 'her', 'bagli ortakliga borc, bagli ortakliktan borc'),
    row('ORTAK', 'her', 'kar payi dagitim, kar dagitim, temettu, sermaye, ortak, ortag, hissedar'),
    // Money lent is an investment, as on its account; which of the two a bare “borç” is, nobody can tell.
    row(
      'YATIRIM',
      'her',
      'borc verildi, borc verme, verilen borc, odunc verildi, odunc verme, verilen odunc',
    ),
    // What companies of a group lend each other is no transfer between a company's own accounts.
    row(
      'KREDI_ANAPARA',
      'her',
      'nakit havuz, havuz hesab, cash pool, pooling, zba, sifir bakiye, grup ici borc, grup ici kredi, grup ici fon, grup ici transfer, sirketler arasi, grup sirketine borc, grup sirketinden borc, grup sirketi borc, grup sirketleri borc, kardes sirket, istirake borc, istirakten borc, odunc, borc geri odeme',
    ),
    row('VERGI_SGK', 'her', 'ithalat kkdf, gumruk kkdf'),
    row(
      'DIGER',
      'her',
      'masraf, komisyon, tem mek kom, eft ucret, havale ucret, swift ucret, hesap isletim, bsmv, kkdf, kart aidat, uye isyeri ucret, uye isyeri aylik, uye isyeri sabit, pos ucret, pos aylik, pos sabit, pos cihaz, sms ucret, sms aylik, hesap ucret, hesap aylik, tahsis ucret, kredi ucret, kullandirim ucret, limit ucret, ekspertiz ucret, ipotek tesis ucret, virman, hesaplar arasi, hesaplararasi, hesaplarim arasi, hesaplarimiz arasi, kendi hesab',
    ),
    // The state buys, too, and names what it kept back: "SGK Medula fatura ödemesi", "Hakediş 3 (damga kesintili)".
    row(
      'MUSTERI_TAHSILAT',
      'giris',
      'hakedis, medula, fatura bedel, fatura odeme, fatura tahsil, fatura tutar, fatura no',
    ),
    row(
      'VERGI_SGK',
      'her',
      'vergi, kdv, muhtasar, stopaj, gelir idaresi, gib tahsil, gib odeme, sgk, ssk, sosyal guvenlik, sosyal sigorta, muhsgk, issizlik sigorta, bagkur, bag kur, damga, mtv, otv, mphb, gekap, katma deger, turizm payi, gumruk odeme, gumruk tahsil, gumruk mudurlug, gumruk beyanname, gumruk saymanlik, gumruk ceza, gumruk emanet, gumruk teminat, gumruk nakit teminat, tecil, matrah artir, 6183 sayi, 7143 sayi, 7256 sayi, 7326 sayi, 7440 sayi, 6183 sk, 7143 sk, 7256 sk, 7326 sk, 7440 sk, 6183 s k, 7143 s k, 7256 s k, 7326 s k, 7440 s k',
    ),
    // Fees are "ücret", too: only a month's, or those of people who work, are wages.
    row(
      'PERSONEL',
      'her',
      'maas, personel, bordro, ikramiye, kidem, ihbar tazminat, izin ucret, ucret avans, fazla mesai, huzur hakki, harcirah, net ucret, toplu ucret, aylik ucret, yevmiye odeme, isci ucret, calisan ucret, ayi ucret, ocak ucret, subat ucret, mart ucret, nisan ucret, mayis ucret, haziran ucret, temmuz ucret, agustos ucret, eylul ucret, ekim ucret, kasim ucret, aralik ucret',
    ),
    // What customers are given back was theirs.
    row(
      'MUSTERI_TAHSILAT',
      'cikis',
      'pos iade, pos iptal, pos islem iade, pos satis iade, pos satis iptal, karti satis iade, karti satis iptal, kart satis iade, kart satis iptal, uye isyeri iade, uye isyeri iptal, musteri iade',
    ),
    // Insurances and schools are paid by instalments, too.
    row(
      'TEDARIKCI_ODEME',
      'cikis',
      'kredi karti, kart odeme, kasko, sigorta, police, okul taksi, telefon taksi, kolej, tasit tanima',
    ),
    // What customers paid by card is no loan.
    row(
      'MUSTERI_TAHSILAT',
      'giris',
      'taksitli satis, kredili satis, karti satis, kart satis, karti tahsil, pos satis, pos tahsil, pos kredi karti, uye isyeri alacak, uye isyeri odeme, uye isyeri bloke',
    ),
    row('FAIZ', 'her', 'faiz, kar payi, kar paylari, temerrut, repo getiri'),
    // What comes back of a deposit is no loan, though banks call it principal.
    row('DIGER', 'her', DEPOSIT_WORDS),
    row(
      'KREDI_ANAPARA',
      'her',
      'kredi, taksit, taksid, kmh, bch, ek hesap, esnek hesap, esnek ticari hesap, borclu cari, rotatif, spot kredi, spot kapa, eximbank, murabaha, teverruk, finansman geri, anapara, reeskont geri ode, leasing, lizing, finansal kiralama, fin kir, faktoring, factoring, refinans, prefinans, kullandirim',
    ),
    row('YATIRIM', 'her', 'kira sertifika'),
    row('KIRA', 'her', 'kira'),
    row(
      'YATIRIM',
      'her',
      'arac alim, arac satis, oto alim, oto satis, otomobil alim, otomobil satis, kamyon alim, kamyon satis, kamyonet alim, kamyonet satis, forklift alim, forklift satis, ekskavator alim, ekskavator satis, greyder alim, greyder satis, jenerator alim, jenerator satis, tasit, makine, makina alim, makina satis, makina bedel, makinasi alim, makinasi satis, makinasi bedel, demirbas, gayrimenkul, tasinmaz, bina alim, bina satis, dukkan alim, dukkan satis, daire alim, arsa, tapu, sabit kiymet, yatirim harcama, yatirim fonu, tasfiye pay, hisse devir, hisse alim, hisse alis, hisse satis, hisse bedel, istirak alim, istirak satis, pay devir, pay devr, para piyasasi, fon alis, fon alim, fon satis, fon satim, hisse senedi, tahvil, hazine bonosu, eurobond',
    ),
    // No customer pays these.
    row(
      'DIGER',
      'giris',
      'hasar, tazminat, tubitak, teydeb, kosgeb, iskur, tkdk, ipard, kalkinma ajans, hibe, tesvik, destek odeme, ar ge destegi, arge destegi, ihracat destegi, ihracati destegi, fuar destegi, istihdam destegi, devlet destegi, devlet katki, staj katki, depozito, teminat iade, promosyon odeme, banka promosyon',
    ),
    row(
      'MUSTERI_TAHSILAT',
      'giris',
      'tahsilat, pos, yemek kart, yemek cek, musteri, fatura, satis bedel, mal bedel, siparis, cari hesap, cari odeme, pesin satis, cek tahs, senet tahs, cek bedel, senet bedel, senet iskonto, cek iskonto, iskonto senet, iskonto cek, senet kirdir, cek kirdir, gelen eft, gelen havale, eft gelen, havale gelen, fast gelen, gelen fast, yurtdisindan gelen, yurt disindan gelen, yurtdisi havale, yurt disi havale, yurtdisi transfer, yurt disi transfer, swift, gonderen, ihracat bedel, ihracat tahsil, pesin ihracat, akreditif, vesaik, cek takas, takas cek, takastan cek, dbs, dogrudan borclandirma',
    ),
    // Whoever writes the project for it is paid, too: "KOSGEB danışmanlık ücreti".
    row(
      'TEDARIKCI_ODEME',
      'cikis',
      'danisman, musavir, fatura, hizmet bedel, proje bedel, proje yazim, proje hazirla',
    ),
    // What goes to it is mostly an instalment of a support that it gave to be repaid.
    row('KREDI_ANAPARA', 'cikis', 'kosgeb'),
    row(
      'TEDARIKCI_ODEME',
      'cikis',
      'tedarik, satici, hakedis, fatura, mal bedel, siparis, cari hesap, cari odeme, akreditif, vesaik, ithalat, dbs, dogrudan borclandirma, cek bedel, cek takas, takas cek, takastan cek, cek odeme, senet odeme, senet bedel, elektrik, dogalgaz, dogal gaz, su fatura, telefon, internet, akaryakit, yakit, nakliye, navlun, ardiye, antrepo, demuraj, gumruk musavir, kargo, giden eft, giden havale, eft giden, havale giden, fast giden, giden fast, yurtdisi havale, yurt disi havale, yurtdisi transfer, yurt disi transfer, swift, eft gonder, havale gonder, fast gonder, para gonder, eft odeme, havale odeme, fast odeme',
    ),
  ],
  'Zevra kural tabanı (DOĞRULANMALI): Türk bankalarının ekstre açıklamalarında yaygın işlem adları. Anahtar sözcük yalnız eşleşen kayıt ve muavin karşı hesabı yoksa uygulanır; kullanıcı düzeltmesi tek satıra kaydedilir ve kural tabanını değiştirmez.',
  '2026-10-21',
);

/** Most rows don't fit: one search tells so, and only the row that does looks for its keyword. */
const ROWS = FLOW_CLASS_KEYWORD_RULES.value.map((rule) => ({
  ...rule,
  pattern: new RegExp(` (?:${rule.keywords.join('|')})`),
}));

export interface FlowClassEvidence {
  flowClass: CashFlowClassCode;
  source: FlowClassSource;
  basis: string;
  /** It only changed its account or its currency: neither earned nor spent, whatever the class. */
  isOwnMoney?: boolean;
}

/**
 * Names that begin like a keyword, working and venture capital, which no partner pays, the name of a bank or fund that holds
 * one, the word that stands before a firm's trade and legal form ("Demir Makine San. Tic. Ltd."), an import whose draft the bank
 * accepts ("kabul kredili"), which is paid to its seller, the VAT in a price ("Kira + KDV"), what goes along ("masraf dahil") or the tax that was kept back of it
 * ("stopaj düşülmüş"), what serves a machine or car, and what a bank takes or pays together with the principal of a loan or
 * deposit ("Taksit: anapara + faiz").
 */
const NAMES =
  / (?:kdv|otv) (?:dahil|haric|li)\w*| (?:gecikme faiz|masraf)\w* dahil\b|(?<! gecikme) (?:faiz|kar pay)\w*(?:(?=.* anapara)|(?<= anapara.*))|(?<= (?:kira|fatura|bedel|nakliye|hakedis|hizmet|danismanlik)\w*(?: \w+)?)(?: ve)? kdv(?= |$)(?! (?:tevkif|iade|beyan|tahakkuk|ode|tahsil|stopaj|\d))| yapi (?:ve )?kredi(?! kart)\b| (?:isletme|girisim) sermaye\w*| kabul kredil\w*| kredi (?:kayit burosu|garanti fonu)\b| tarim kredi(?= (?:koop|birlik|pazarlama|market))| sermaye piyasa\w*| (?:makin[ae]|tasit|demirbas)(?= (?:bakim|servis|onarim|tamir|yedek|parca|kimya|muayene))|(?<= (?:kira|fatura|bedel|nakliye|hakedis|hizmet|danismanlik|ucret|avukat|makbuz).*) (?:kdv )?(?:stopaj|tevkifat)\w* (?:dus|kesil|kesintili|haric|sonra)\w*| kdv tevkifatli| (?:(?:adi|is) ortaklig|bagli ortakli(?!\w* (?:borc|satis|alim|hisse|pay))|ortakoy|kirac|kiraz|arsan|posta|vergili|tesvikiye|hasarsiz)\w*| (?!fa[ck]toring|leasing|(?<=finansal )kiralama)\w+(?= (?:(?:gida|insaat|ins|yapi|tekstil|otomotiv|turizm|nakliyat|tasimacilik|lojistik|muhendislik|danismanlik|yazilim|bilisim|teknoloji\w*|enerji|elektrik|elektronik|mobilya|kimya|plastik|metal|medya|saglik|hizmet\w*|ith|ihr|ithalat|ihracat|dis|paz|pazarlama|ve) )*(?:san|sanayi|tic|ticaret|ltd|limited|sti|anonim|as|a s)(?: |$))/g;

/** "Gelen EFT Demir Makine fatura 123", but not "Giden EFT Ada Ltd makine alımı" */
const MACHINE_FIRM =
  /(?<= (?:eft|havale|hvl|fast|gonderen|alici)\b.* \w+) makin[ae]\b(?! (?:alim|alis|satis|satim|bedel|odemesi|avans|pesinat|kapora|taksi|yatirim|icin))/g;

/** Banks restructure and put off their own loans, too. */
const OF_BANK = / (?:kredi|anapara|rotatif|kmh|bch|kart|banka|leasing|lizing|avans|cek|senet|fatura)/;

const TRANSFER = / (?:eft|havale|hvl|fast|swift)\b(?!.* iade)/;
/** The company's own transfer came back. */
const RETURNED = / (?:gelen )?(?:eft|havale|hvl|fast) iade\w*| iade (?:gelen )?(?:eft|havale|hvl|fast)\b/g;

/** No loan's instalment comes in: a buyer pays by instalments. Nor does a tax that was kept back: "Vadeli faiz (stopaj 150)". */
const OF_BUYER =
  / (?:taksi[dt]\w*\b(?! satis)|(?:kdv )?(?:stopaj|tevkifat)\w*)(?!.* (?:iptal|iade|mahsu[bp]))/g;

/** A participation bank takes and pays its share of the profit by itself: one that is sent to somebody is a partner's. */
const SENT_PROFIT = {
  giris: /^(?=.* (?:eft|havale|hvl|fast|swift)\b).* kar pay(?:i|lari)\b/,
  cikis: /^(?=.* (?:eft|havale|hvl|fast|swift|odeme\w*)\b).* kar pay(?:i|lari)\b/,
};
const OF_FINANCING =
  / (?:finans|taksi[dt]|murabaha|teverruk|kredi|anapara|katil|hesa[pb]|vade|gecikme|tahakkuk|leasing|lizing|sukuk|kira|kuveyt|albaraka)/;
/** Beside a transfer stand the receiver's account and his bank, too: "HVL Ziraat Katılım Ali Er". */
const FINANCING_SENT =
  / (?:finansman|finansal kira|taksi[dt]|murabaha|teverruk|kredi|anapara|gecikme|leasing|lizing|sukuk|kira sert)/;
/** What a participation bank shares out among its deposits is their interest: "Kâr payı dağıtımı - Katılma Hs." */
const SHARED_OUT =
  /^(?!.* (?:eft|havale|hvl|fast|swift)\b)(?=.* (?:katil\w* (?:hes|hs|fon)|hesa[pb]|vadeli|havuz)).* kar (?:payi |paylari )?dagit/;

/** "Ortaklar Gıda" is a firm's name, "Ortaklar cari hesabı", "Ortaklar kurulu kararı" and "Ortaklar sermaye" are the partners'. */
const FIRM_OF_PARTNERS =
  / ortaklar(?= (?!kurul|genel|karar|kar |pay|sermaye|temettu|huzur|hisse|virman|havuz|odunc|faiz|adat|kredi|finans|geri|iade)(\w{3,}))/g;

const YEAR = / 20\d\d(?= ucret)/g;

/** What the words of a bank movement say of its class; a keyword may go on into a longer word. */
export function keywordRule(
  amountMinor: number,
  description: string,
  counterparty: string | null,
): FlowClassEvidence | null {
  const party = foldText(counterparty ?? '').replace(/\bmakin[ae]\b/, '');
  const folded = ` ${withShortGrantors(foldText(`${description} ${party}`))}`;
  const direction = directionOf(amountMinor);
  const isIn = direction === 'giris';
  // "Ekim 2025 ücreti" is October's wage, and no customer pays the price of sold currency.
  const isRepaid = isWithPrincipal(`${description} ${counterparty ?? ''}`);
  const named = withoutInterestTax(withoutExchange(folded))
    .replace(isRepaid ? / (?:faiz|kar pay)\w*/g : '', '')
    .replace(RETURNED, ' iade')
    .replace(NAMES, '')
    .replace(MACHINE_FIRM, '')
    .replace(YEAR, '')
    .replace(isIn ? OF_BUYER : '', '');
  // "Ortak alan gideri" is a neighbour's.
  const isOfPartners = OF_PARTNERS.test(
    folded.replace(FIRM_OF_PARTNERS, (said, next) => (namesAnybody(next) ? '' : said)),
  );
  const words = isOfPartners ? named : named.replace(/(?<! bagli) orta[kg]\w*/g, '');
  if (isIn && SHARED_OUT.test(words))
    return { flowClass: 'FAIZ', source: 'anahtar', basis: 'Açıklama bir hesabın kâr payını anlatıyor.' };
  const rule = ROWS.find(
    (one) => (one.direction === 'her' || one.direction === direction) && one.pattern.test(words),
  );
  // "Kurumlar 1. taksit", "Kurumlar 2025", "7440 5. taksit"
  const isLoan = rule?.flowClass === 'KREDI_ANAPARA';
  if (
    ((!rule || isLoan) && isTaxPayment({ title: description, counterparty })) ||
    (isLoan && isDeferredTax(description) && !OF_BANK.test(words))
  )
    return { flowClass: 'VERGI_SGK', source: 'anahtar', basis: 'Açıklama yalnız bir vergiyi anlatıyor.' };
  if (!rule && isRepaid && direction === 'cikis')
    return { flowClass: 'KREDI_ANAPARA', source: 'anahtar', basis: 'Açıklama faiziyle ödemeyi anlatıyor.' };
  // The amount's sign tells what many banks' texts leave out: "EFT Ada Metal".
  if (
    !rule &&
    TRANSFER.test(words) &&
    !(isIn ? / giden / : / gelen /).test(`${words} `) &&
    namesAnybody(withoutExchange(folded).replace(/ hvl\b/g, ''))
  )
    return {
      flowClass: isIn ? 'MUSTERI_TAHSILAT' : 'TEDARIKCI_ODEME',
      source: 'anahtar',
      basis: `Açıklama bir başkasıyla havaleyi anlatıyor; para ${isIn ? 'gelmiş' : 'çıkmış'}.`,
    };
  const ofFinancing = !isIn && TRANSFER.test(words) ? FINANCING_SENT : OF_FINANCING;
  if (rule?.flowClass === 'FAIZ' && SENT_PROFIT[direction].test(words) && !ofFinancing.test(words))
    return {
      flowClass: isIn ? 'DIGER' : 'ORTAK',
      source: 'anahtar',
      basis: 'Açıklama bir ortağa ödenen kâr payını anlatıyor.',
    };
  // "Bloke çözüm", "KK borç"
  const byCard = direction === 'giris' ? 'MUSTERI_TAHSILAT' : 'TEDARIKCI_ODEME';
  if (!rule && (direction === 'giris' ? namesCard(words) : PAYS_CARD.test(words)))
    return { flowClass: byCard, source: 'anahtar', basis: 'Açıklama kartla ödemeyi anlatıyor.' };
  const keyword = rule?.keywords.find((one) => words.includes(` ${one}`));
  return rule && keyword
    ? { flowClass: rule.flowClass, source: 'anahtar', basis: `Açıklamada "${keyword}" sözcüğü geçiyor.` }
    : null;
}
