// What headings say of a column's kind: how something was paid, who paid it, and what is no amount of one kind.

/** How something was paid: part of an amount, where there is one. */
export const PAID_BY =
  /^(?:nakit|pesin|pesinat\w*|kapora\w*|elden|kasa|banka(?:dan)?|(?:k |kredi |banka |kent )?kart(?:i|li|la)?|[a-z]{3,}kart|akbil|(?:sanal |mobil )?pos|havale|eft|iban|fast|qr|papara|online|(?:kapida|mobil) odeme|veresiye|taksitli|acik hesap)$/;

const MEAL_CARDS = 'yemek (?:karti|ceki)|multinet|sodexo|pluxee|ticket|edenred|setcard';
export const MEAL_CARD = new RegExp(`^(?:${MEAL_CARDS})$`);
/** Within the text of a payment or a bill. */
export const OF_MEAL_CARDS = new RegExp(`\\b(?:${MEAL_CARDS})`);

/** Nobody pays a cost so. Without other ways of payment beside them, the columns may be what these keep, or the staff's meals. */
export const PAID_TO_SHOPS = new RegExp(
  `${MEAL_CARD.source}|^(?:yemek ?sepeti|getir|(?:getir|trendyol|migros) yemek|paket (?:servis|siparis)i?|trendyol|hepsi ?burada|n11|amazon|cicek ?sepeti|pazarama)$`,
);

export const PAID_OR_SOLD = new RegExp(`${PAID_BY.source}|${PAID_TO_SHOPS.source}|^paket$`);

/** What isn't the amount of one kind: what it comes to, what is counted in it. */
export const NO_KIND =
  /%|\b(?:kdv\w*|stopaj\w*|tevkifat\w*|toplam(?!a(?:si)?\b)\w*|oran\w*|no|numara\w*|tarih\w*|tur|turu|tipi|adet|adedi|sayi\w*|miktar\w*|kod\w*|bakiye\w*|iade\w*|iskonto\w*|indirim\w*|kalan|fark\w*|kar|zarar|kazanc|sonuc\w*|matrah\w*|tutar|brut|net|(?<!\b(?:emlak|temizlik|cop|tasitlar|reklam) )vergi\w*|hedef\w*|eski|yas|yasi|teslim|birikmis|birikimli|kumulatif|butce\w*|plan\w*|tahmin\w*|beklenen|ortalama|masraf avans\w*|odenecek|(?<!\b(?:[a-z]{3,}[ea]|kasadan) )odenen(?! (?:maas|kira|prim))|(?<!\bkasadan )odeme|tahsil\w*|kesinti\w*|sira|seri|km|kilometre|litre|lt|kg|kilo|gram|gr|has|ayar|ton|metre|mt|desi|dakika|m2|kat|blok|daire\w*|yil|model(?: yili)?|ay|gun|hafta|saat|plaka(?! kira)|fiyat\w*|birim\w*|vade(?!li)\w*|(?<!\bbag )kur(?:u(?! \w)|lar|lari)?|sapma|gerceklesme|fire|(?<!\b(?!(?:arsa|hisse|ortak\w*|kar|daire|kat) )\w+ )pay\w*|kisi\w*|sefer\w*(?! (?:ucret|bedel)i)|yolcu\w*|borc\w*|alacak\w*)\b/;

/** Of how much or how many a row tells, or what a thing is worth that nobody sold: "Boy", "Son endeks", "Dava değeri". */
export const HOLDS_MEASURES =
  /(?:^| )(?:en|genislik|yukseklik|derinlik|olcu|basim yili|km|kilometre|litre|lt|kg|kilo|gram|gr|ton|tonaj|metre|mt|desi|dakika|m2|mesafe|boy|yas|yasi|model|(?:aidat|model) yili|kisi|(?:prim|calisma) gunu|yolcu|kelime|karakter|vurus|dosya|suresi|endeks|endeksi|sayaci|(?:dava|emlak|tasinmaz|arsa) degeri|arsa payi|(?:daire|kisi) basi(?:na)?|metrekare(?:si)?|yuzolcumu)(?: [cm]?m)?$|^(?:(?:insaat|kullanim|oturum|daire|brut|net|toplam) )?alani?$/;

/** Of two nouns the last says what it is: "Tur geliri" is no number of tours. What compares or adds up keeps its say. */
const COMPARED =
  'toplam|hedef|planlanan|butce\\w*|tahmin\\w*|beklenen|ortalama|birikmis|birikimli|kumulatif|onceki|gecen|adet|ay|yil|gun|hafta|brut|net|kdv\\w*|matrah|stopaj\\w*|iade|bakiye|sonuc|oran|fark\\w*';

/** "Litre satışı" may be how much was sold. */
const MEASURED = 'plan|eski|litre|lt|kg|ton|metre|gram|km|iskonto\\w*|indirim\\w*|kalan|birim|kur';

const HEAD = '(?:\\w+ )+(?=(?:gelir|satis|gider|masraf|alim|alis|maas)(?:i|leri|lari)$)';

export const TOLD_BY_HEAD = new RegExp(`^(?!.*\\b(?:${COMPARED}|${MEASURED})\\b)${HEAD}`);

export const MAYBE_TOLD_BY_HEAD = new RegExp(`^(?!.*\\b(?:${COMPARED})\\b)${HEAD}`);

export const TURNOVER =
  /^(?:(?:gunluk |aylik |genel |toplam )?ciro(?:su)?|taksimetre(?: tutari)?|(?:gunluk|aylik|toplam) hasilat)$/;

/** What a craftsman's month has brought. */
export const WORK_DONE = /^yap(?:ilan|tigim|tigimiz) (?:is|hizmet)(?:ler)?(?:i|im|imiz)?$/;

export const OF_MONTH = /^(?:(?:ait oldugu|vergi|vergilendirme) )?(?:ay|aylar|donem|donemi|ay yil|yil ay)$/;

/** Whose payments a list holds: a flat's fuel money is received, not paid. */
export const PAYER =
  /^(?:ogrenci|kursiyer)(?: |$)|^(?:daire\w*|bagimsiz bolum)(?: no)?$|^(?:(?:kat )?malik|sakin)\w*$|^uye(?! isyeri)\w*|^kiraci\w*|^bagisci\w*|^(?:adi?|isim) soyadi?$|^kimden/;

export const LANDLORD = /^(?:kiraci|tasinmaz|gayrimenkul)/;

/** Whose fee a list holds. */
export const CLIENT = /^(?:hasta|muvekkil|danisan|ogrenci|kursiyer)(?: (?:adi?|isim)\b.*)?$/;

export const OWN_PRICE =
  /^(?:(?:alinan|is|isin|hizmet|montaj|tamir|onarim|servis|sefer|tedavi|muayene) )?(?:ucret|bedel)i?$|^fatura (?:tutar|bedel)i$/;

export const PLAIN_COST =
  /\bodenen$|^(?:mazot|kargo|hgs|ogs|otoyol|kopru|noter)\b|^(?:faturalar|fatura tutari|muhtasar)$|^(?:\w+ )?(?:kalfa|usta|sofor|isci(?!lik)|eleman|garson|sekreter|cirak|muavin|hemsire|asistan|temizlikci|kapici|bekci|antrenor|hostes)\w*(?: payi)?$|^(?:hekim|doktor|egitmen|ogretmen|avukat|kuafor|berber|estetisyen|manikurcu) payi$/;

/** Whom a shop employs. */
export const WORKERS =
  'personel|calisan|kalfa|usta|sofor|isci(?!lik)|eleman|garson|sekreter|cirak|muavin|hemsire|asistan|temizlikci|kapici|bekci|antrenor|hostes|kuafor|berber|ogretmen|asci|kurye|kasiyer|tezgahtar';
export const WORKER = new RegExp(`^(?:${WORKERS})(?:ler|lar)?(?: (?:adi?|ismi?|isim)\\b.*)?$`);

export const TRADE = /^(?:(?:gunluk|aylik|toplam) )?(?:satis(?:lar)?|ciro|hasilat)$/;

export const DUES = /\b(?:aidat|bagis)(?:i|lar|lari)?$/;

export const MEMBER = /^(?:daire|bagimsiz bolum|(?:kat )?malik|sakin|uye(?! isyeri))/;

/** Of a building, an office or a shop; what members, pupils or flats owe is received. */
export const DUES_OF_PLACE =
  /^(?!.*\b(?:uye\w*|ogrenci|kursiyer|veli|sporcu|kurs|giris|daire|sakin|malik|toplanan|alinan|gelen|geciken|tahsil|20\d\d)\b)(?:[a-z]+ ){0,3}aidat(?:i|lar|lari)?$/;

export const TAKEN_BY = new RegExp(`${PAID_OR_SOLD.source}|^(?:[a-z]+ ){0,2}tahsilat(?:i|lari)?$`);

/** Whoever pays one says for what work of others. */
export const FEE =
  /^(?!.*\b(?:personel|isci|usta|muhasebe\w*|musavir\w*|noter|avukat\w*|sofor\w*|kalfa|garson|eleman|temizlik\w*|kargo|banka|pos)\b).*\bucret(?:i|leri)$|^danismanlik$/;

export const RETURNED =
  /^(?!(?:kdv|vergi)\b)\w+ (?:iskontosu|indirimi)$|^(?:(?:satis|alis|alim|gelir|gider|musteri|mal|urun|bagis|aidat|sgk|kurum|magaza)\w* )?(?:iptal (?:ve )?)?(?:iade|iskonto|indirim)\w*(?: (?:ve )?iptal\w*)?(?: (?:tutar|bedel|toplam)\w*)?$/;

export const SIDE_TOTAL = /^(?=.*\btoplam).*\b(?:(satis|ciro|hasilat|gelir)|gider|masraf|alis|alim)/;

/** What a row comes to is on one side, and so is all that it is made of. */
export const ROW_TOTAL = /^(?:(?:genel|gunluk|haftalik|aylik) )?toplam(?: tutari?)?$/;

/** What is left of a row. */
export const RESULT =
  /^(?:gunluk |aylik )?(?:net(?! (?:defter )?deger)|kalan|kar|kazanc|fark|sonuc|kasa|bakiye|elde|ele gecen|(?:satici |magaza )?hakedis|devir|devreden|teslim ed\w*|(?:hesaba|bankaya) (?:gecen|yatan|yatirilan|aktarilan|gelen))\b/;

/** What a heading says where the tax stands behind what was received. */
export const TAX_OF_INCOME = 'Gelir stopajı';

export const OWES = /^(?:musteri|cari|hasta|muvekkil|danisan|isveren$|is sahibi)\b/;

/** What was agreed on, of which invoices are a part. */
export const CONTRACTED = /^(?:toplam )?(?:sozlesme|anlasma|proje)(?:nin)? (?:bedel|tutar|ucret)i$/;

export const OPENING = /^(?:acilis|devir|devreden|onceki|dunden)\b/;

/** Whose fees and rents are income. */
export const PAYS_FOR_IT = /^(?:hasta|muvekkil|danisan|ogrenci|kursiyer|musteri|kiraci)(?: (?!sayi|aded)|$)/;

export const NAMED_COST = /\b(?:gider|masraf)(?:i|ler|leri|lari)?(?: tutari)?$/;
