// The words of a cash book for what nearly every business earns and spends.
/** Words that say when, or what kind of balance, and so make no other thing of it; "Yılmaz", "Aydın" and "Güneş" are names. */
export const FILLER =
  /^(\d+|ve|ile|tl|md|gvk|vuk|onceki|gecen|eski|sonraki|gelecek|ertesi|genel|ilk|son|gun(?:[ul]\w*|de\w*|(?:bas|son)[iu]\w*|ku|e)?|ay|aya|ayi\w*|ayda(?:n|ki)?|ayl(?:i[kg]|ar)\w*|yil(?:[ils]\w*|b\w*|da(?:n|ki)?|ki|a)?|sene(?!t)\w*|donem\w*|basi\w*|sonu\w*|sayfa\w*|(oca[kg]|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|arali[kg])\w*|itibari\w*|kadar|olan|ait|kalan|toplam\w*|tutar\w*|bakiye\w*|deger\w*|bedel\w*|mevcu\w*|sayim\w*|fis\w*|kayit\w*|kayd\w*|nakit|para|kasa\w*|banka\w*|hesap|hesab\w*|kdv)$/;
const ENDING = '(?:l[ae]r)?(?:[sy]?[iu])?(?:[ny][ae])?';
/** "Elektriği" ends as "elektrik" doesn't. */
const softened = (word: string) => word.replace(/k$/, '[kg]');
const stems = (words: string) =>
  new RegExp(`^(?:${words.trim().split(/\s+/).map(softened).join('|')})${ENDING}$`);

/** Every word of a description has to be one of them: "yemek" is a cost of a business, "nişan yemeği" may be none. */
export const ORDINARY = {
  spent: stems(`
    masraf maliyet mal malzeme hammadde toptan toptanci fatura fis
    kira stopaj elektrik su dogalgaz tup tupgaz komur odun isinma internet enerji
    mazot motorin benzin yakit akaryakit lpg otogaz lastik yedek parca servis bakim onarim tamir tamirat yikama otopark hgs ogs
    kopru otoyol gecis feribot src psikoteknik takograf kasko trafik sigorta dask police taksit mtv kredifaiz temizlikvergi cevre damgavergi reklamvergi
    personel isci usta kalfa cirak eleman garson sofor sekreter temizlikci kapici yonetici bahcivan guvenlik kidemtazminat tabela uniforma yazilim ruhsat
    gorevli asansor maya ogretmen egitmen hemsire asistan stajyer katip tekniker teknisyen cayci asci
    maas ucret yevmiye haftalik mesai sgk ssk issizlik prim bagkur isgaliye muhasebe muhasebeci musavir danisman kargo nakliye nakliyeci
    hamal komisyon pos reklam ilan noter avukat posta tebligat belediye temizlik deterjan kirtasiye kagit toner ambalaj poset paket strec
    yemek cay kahve seker ekmek un yag et tavuk balik peynir pirinc baharat sut yumurta tuz
    sebze meyve hal kasap boya
    yem saman gubre tohum fide veteriner
  `),
  received: stems(`
    gelir hasilat satis satilan ciro tahsilat ucret komisyon hakedis aidat odenti uyelik bagis hizmet muayene vekalet
    danismanlik kira nakit pesin kredi kart pos kartli elden gunluk gun gunun perakende toptan z rapor mal urun fatura fis
    musteri bugday arpa misir pamuk findik zeytin sut yumurta sebze meyve
  `),
};

/** Whoever builds, makes or mends things uses them up; in the premises of anybody else they stay. */
const BUILT_IN = `
  ampul kablo priz boru dirsek vana musluk radyator kombi seramik fayans mermer kum cakil beton demir
  profil sac celik aluminyum kereste sunta mdf ahsap cam tiner boya vernik astar vida civata hirdavat nalbur
  izolasyon yalitim alci siva tugla kiremit parke laminat montaj demontaj
`;

/** What is used up, given away, worn or brought by others' papers, by its last word: "Karton kutu", but not "Kutu makinesi". */
const USED_UP = stems(`
  ${BUILT_IN}
  promosyon ajanda takvim kalem hediye sepet koli kutu karton poset torba etiket barkod rulo palet strec ambalaj pecete havlu bornoz
  carsaf nevresim takim tabak bardak kasik bicak catal kase kumas iplik fermuar dugme deri kurk dantel
  eldiven maske dezenfektan sabun sampuan oksidan parfum krem kozmetik cicek celenk oyuncak kitap dergi gazete bayrak flama kostum forma kiyafet elbise onluk ayakkabi esofman
  ikram catering davet cikolata erzak kumanya su icecek mesrubat kulah kolisi numune hortum tel elektrot uc zimpara disk filtre aku balata egzoz antifriz adblue
  cekirdek krema fidan ilac hap serum conta rulman kayis zincir halat branda naylon
  baski ofset brosur katalog afis ads web site sitesi alan domain film video fotograf belge belgesi tescil patent marka kurs sertifika aidat uyelik abonelik franchise royalty telif mesam
  musavirlik vekillik danisma ekspertiz aplikasyon nakis sondaj hafriyat vidanjor rektifiye torna cnc dikis fason arastirma anket yardim yuruyus gezi
  bahce peyzaj cop imha saglik yemek is iscilik proje hizmet
  iso ce yapistirici canak boyahane yuklenici depolama
  sargi balans kol top ray kapak surgu sanziman turbo debriyaj diferansiyel amortisor kaporta tampon jant krank piston anakart
  kavanoz pelet sunger murekkep kalib boncuk spanzet mont yelek urun materyal bertaraf polisaj cila kampanya
  sarf tas kopuk silikon levha supurgelik kilit mentese kulp serit armatur salter sayac petek termostat sos patates doner lavas ayran biskuvi zeytinyag kimyasal bone
  muzik solist ortu mum fisek pasta kokteyl minder tozu folyo jel keratin agda pudra set firca makas jilet kolonya talas enjektor cerceve solusyon pil bellek ajans
  vize tercumanlik hostes billboard spot mucadele saksi toprak vinc kalip prototip ardiye avukatlik kontrol piknik rehberlik tur
`);
const BUILDS_IN = stems(BUILT_IN);
/** "Araç giydirme", "Debriyaj değişimi", "Web tasarımı": work, and no thing; a "Klima alımı" is one. */
const WORKED = /^(?!klima|al[iı]m|ekipman|kilim)\w{2,}(?:m[ae](?:si|lari|leri)?|[iu]m(?:[iu]|lari|leri)?)$/;

/** Whether the last thing that a folded text names is used up, or is work. */
export function isUsedUpOrWork(folded: string): boolean {
  const last = folded
    .split(' ')
    .filter((word) => !FILLER.test(word) && !BESIDE.test(word))
    .at(-1);
  return last !== undefined && [ORDINARY.spent, USED_UP, WORKED].some((kind) => kind.test(last));
}

/** Whether any word of a folded text is that of goods or a running cost: "Salkım domates ve sebze". */
export const namesGoodsOrCost = (folded: string): boolean =>
  folded
    .split(' ')
    .some(
      (word) =>
        !FILLER.test(word) && [ORDINARY.spent, ORDINARY.received, USED_UP].some((kind) => kind.test(word)),
    );

/** A folded text without the material of a thing that it names: "Cam balkon" is a balcony, "Boya" is paint. */
export function withoutMaterial(folded: string): string {
  const others = folded.split(' ').filter((word) => !BUILDS_IN.test(word));
  return others.every((word) => FILLER.test(word) || BESIDE.test(word)) ? folded : others.join(' ');
}

/** They go with whatever it was for. */
export const BESIDE =
  /^(?:[a-z]|icin|zorunlu|kis|dahil|brut|net|muhtelif|cesitli|diger|adet|kg|no|parasi|belge\w*|rapor\w*|gider\w*|harcama\w*|odeme\w*|odenen|odendi|alim\w*|alis\w*|alindi|kart\w*|avans\w*|dukkan\w*|isyeri\w*|isveren\w*|ofis\w*|buro\w*|depo\w*|arac\w*|telefon\w*|kamyon\w*|minibus\w*|tir|cekici\w*|dorse\w*|mesleki|sorumluluk|deprem|yangin|nakliyat)$/;

/** "Giden havale" tells neither whom nor what for: next month's may be a supplier's. */
export const HOW_PAID =
  /^(?:giden|gelen|gonder\w*|eft|fast|havale\w*|transfer\w*|virman\w*|ode(?:me|nen)\w*|islem\w*|mobil|internet|sube\w*|cep\w*|online|web|karekod|bankacili[kg]\w*|para|diger)$/;

/** "Toplu ödeme talimatı", "Avans": whom it went to and what for only its user knows. */
export const isNameless = (folded: string): boolean =>
  folded
    .split(' ')
    .every((word) => [HOW_PAID, FILLER, BESIDE, /^(?:toplu|talimat\w*)$/].some((one) => one.test(word)));

/** The last word says what it is: "ütü tamiri". What one owns himself may be mended, too. */
const TOLD_BY_LAST =
  /^(?!.*\b(?:ev|evin|daire|arsa|tarla|arac|araba|otomobil|altin|doviz|dolar|euro)\b).*\b(?:bakim|onarim|tamir|tamirat|(?<!\bgiden (?:eft|fast|havale) .*\w )komisyon|malzeme|parca|muhtasar|muhsgk|\w+(?<!emlak|gelir|gecici|kurumlar|deger|veraset|intikal|sahsi|kisisel) ?vergi|noter (?:masraf|ucret|harc))(?:i|si|lari|leri)?(?: odeme(?:si)?)?$/;

/** Nor is what was sold borrowed or given, unless it may have been one's own. */
const SOLD =
  /^(?!.*\b(?:ev|evin|daire|arsa|tarla|bag|bahce|arac|araba|otomobil|oto|motor|motosiklet|altin|bilezik|doviz|dolar|euro|hisse|fon|kripto|esya|sahsi|eski|kendi)\b).*\w (?:satis|hasilat)(?:i|lari)?$/;

/** What two words name together. */
const PAIRS =
  /\b(?:bag kur|tup gaz|(?:damga|temizlik|reklam) vergi|kidem tazminat|kredi faiz|isveren (?:pay|hisse))/g;
/** Whoever lets something earns by it, and a business rents anything but a home. */
const RENT = {
  received: /\bkira(?:si|lari|lar)?\b/,
  spent:
    /^(?!.*\b(?:ev|evin|evi|konut|daire(?:si)?|yazlik|villa|yurt|apart|bungalov|tekne|gelinlik|damatlik|smokin)\b).*\bkira(?:si|lari|lar)?\b/,
};

/** Where somebody works, or something is burnt, says no more of it. */
const PREMISES =
  /\b(?:klinik|muayenehane|dis|direksiyon) (?=asistan|sekreter|hemsire|egitmen)|\b(?:apartman|site|bina) (?=gorevli|kapici|yonetici|temizlik|asansor)|\bortak (?=elektrik|su\b|dogalgaz|aydinlatma)/g;
const OF_TRADE = /\b(?:\w+ ){0,3}(?:oda|odasi|baro|barosu|durak|duragi|hat|dukkan|isyeri) (?:yillik )?aidat/g;
const OF_BANK =
  /\b(?:eft|havale|fast|(?:kredi )?kart[i]?|hesap isletim|cek karnesi|ekstre) (?:islem )?(?:ucret|masraf|aidat)/g;
/** A bank debits it. */
const FEE_DEBITED = /(?<=\b(?:komisyon|ucret|masraf|faiz)\w*) borc(?: kaydi)?$/;

export function isTold(folded: string, ordinary: RegExp): boolean {
  const joined = folded
    .replace(PAIRS, (pair) => pair.replace(' ', ''))
    .replace(PREMISES, '')
    .replace(OF_TRADE, 'masraf')
    .replace(OF_BANK, 'masraf')
    .replace(FEE_DEBITED, '');
  const words = joined.split(' ');
  return (
    TOLD_BY_LAST.test(joined) ||
    RENT[ordinary === ORDINARY.received ? 'received' : 'spent'].test(folded) ||
    (ordinary === ORDINARY.received && SOLD.test(joined)) ||
    (words.some((word) => ordinary.test(word)) &&
      words.every(
        (word) =>
          ordinary.test(word) ||
          FILLER.test(word) ||
          BESIDE.test(word) ||
          (ordinary === ORDINARY.spent && /^iade(?:si)?$/.test(word)),
      ))
  );
}

const DUES = stems('aidat odenti uyelik bagis');

/** Whoever lives of them names beside them who paid: "Daire 4 aidatı", "Ayşe Kaya bağış". */
export const namesDues = (folded: string): boolean => folded.split(' ').some((word) => DUES.test(word));

/** "Asansör yenileme payı", "Gecikme tazminatı", "Belediye yardımı", "Gezi katılım bedeli" */
const SHARED_COST = /\b(?:avans|pay[iı]\b|katil[iı]?m|gecikme|yardim|deste[gk]|bilet|kermes|faiz)/;

/** "POS HARCAMA MİGROS", "TURKCELL FATURA ÖDEMESİ": how it was paid, or what his own household needs, is no cost of a flat. */
const OF_HOUSEHOLDS = stems(`
  pos fatura fis mal toptan market yemek cay kahve seker ekmek un yag et tavuk balik peynir pirinc baharat sut yumurta tuz sebze meyve hal
  mazot motorin benzin akaryakit lpg otogaz lastik yikama otopark hgs ogs kopru otoyol gecis kasko trafik taksit maas
`);

/** No tenant pays a pension, a damage or interest. */
const NOT_OF_TENANTS =
  /\b(?:sgk|ssk|bag ?kur|emekli\w*|maas\w*|ikramiye\w*|sigorta\w*|dask|hasar\w*|guvenlik kurum\w*|faiz\w*|promosyon\w*)\b/;

/**
 * A building or a club has no household: one ordinary word tells what it paid for, as in "Ortak alan elektriği"; of a landlord's
 * account only a word for his flats does. Those who pay its dues pay its advances and their share of such costs, too, and it
 * pays dues and grants itself.
 */
export const isOfDues = (folded: string, side: 'received' | 'spent', livesOf: 'dues' | 'rents'): boolean =>
  !(livesOf === 'rents' && side === 'received' && NOT_OF_TENANTS.test(folded)) &&
  (folded
    .split(' ')
    .some((word) => ORDINARY.spent.test(word) && !(livesOf === 'rents' && OF_HOUSEHOLDS.test(word))) ||
    namesDues(folded) ||
    (side === 'spent' ? /\b(?:burs|yardim|emlak vergi)/ : SHARED_COST).test(folded));

/** Whether a folded text names what businesses spend their money on, and nothing else. */
export const isOrdinaryCost = (folded: string): boolean => isTold(folded, ORDINARY.spent);

/** The words of a folded text that tell whose or which it is: "moda" of "moda dukkan kirasi". */
export const namesIn = (folded: string): string[] =>
  folded
    .replace(PAIRS, (pair) => pair.replace(' ', ''))
    .split(' ')
    .filter((word) =>
      [ORDINARY.spent, ORDINARY.received, FILLER, BESIDE].every((ordinary) => !ordinary.test(word)),
    );
