// Lorries, vans, buses and tractors, as against the cars of which the law deducts less (GVK md. 40/5, MTVK md. 14).
import { normalizeImportText } from '../../sheets/list-cells.ts';
import { FOLDED_MONTH_NAMES } from '../../text/dates.ts';

/** By their NACE codes taxis and others that carry passengers, the rental of cars, and driving schools. */
export const OPERATES_CARS = /^(?:493|7711|8553)/;

const LARGER =
  /\b(?:kamyon|kamyonet|panelvan|pikap|minibus|midibus|otobus|tir|traktor|(?:yuk|nakliye|ticari|frigorifik|sogutuculu|vincli|transfer) (?:arac|tasit)|servisi? arac(?! (?:bakim|onarim|tamir|parca)))(?:um|umuz|i|u|in|un|nin|nun|lar|ler|lari)?\b/;
const CAR = /\b(?:binek|otomobil)/;

export const namesCar = (text: string): boolean => CAR.test(normalizeImportText(text));

/** "Kamyonet yakıtı", but not "Otomobil ve kamyonet yakıtı". */
export const namesLargerVehicle = (text: string): boolean =>
  LARGER.test(normalizeImportText(text)) && !namesCar(text);

const UNNAMED =
  /^(?!.*\bel arabasi)(?:(?:yeni|sifir|(?:\d|ikinci) el|\d+|adet|sirket|firma|isyeri|hizmet|alinan) )*(?:arac|araba|tasit)(?:i|si)?(?: (?:alim|alis|satin al)\w*)?(?: (?:fatura|bedel|tutar)\w*)?$/;
const PLATE = /\b\d{2} [a-z]{1,3} \d{2,5}\b/;

const OF_MAKER =
  /^(?:(?:yeni|sifir|\d|el|ikinci|20\d\d|model|plakali|arac|araba|alimi) )*(?:audi|bmw|chery|citroen|dacia|fiat|ford|honda|hyundai|kia|mercedes|nissan|opel|peugeot|renault|seat|skoda|suzuki|tesla|togg|toyota|volkswagen|volvo|vw)\b/;
/** Who makes cars makes lorries, vans and machines, too, and a car may be mended. */
const NO_CAR =
  /\b(?:transit|transporter|hilux|ranger|amarok|navara|bongo|h ?100|ducato|sprinter|crafter|boxer|jumper|actros|axor|fh\d*|f ?max|cargo|truck|cekici|dorse|romork|treyler|mikser|vinc|kazici|bisiklet|man tg|bmc|isuzu|iveco|scania|daf\b|temsa|otokar|karsan|moto|scooter|makin[ea]|jenerator|forklift|ekskavator|loder|kepce|pompa|capa|cim|klima|kompresor|matkap|televizyon|buzdolab|kaporta|hasar|boya|fren|debriyaj|sanziman|aku)/;

export const withoutPlate = (text: string): string => normalizeImportText(text).replace(PLATE, '').trim();

/** "Fiat Egea" */
export function namesMake(text: string): boolean {
  const folded = withoutPlate(text);
  return OF_MAKER.test(folded) && !NO_CAR.test(folded);
}

const VEHICLE =
  /^(?:arac|araba|tasit|otomobil|binek|kamyon|kamyonet|panelvan|pikap|minibus|midibus|otobus|traktor|motosiklet|taksi|cekici|dorse|plakali)(?:im|imiz|i|si|u)?$/;
/** As their owners call them, with the maker or without. */
const MODEL =
  /^(?:astra|berlingo|boxer|caddy|clio|combo|connect|corolla|corsa|courier|crafter|dokker|doblo|ducato|duster|egea|fiesta|fiorino|focus|fluence|golf|jumper|kangoo|linea|logan|master|megane|partner|passat|polo|rifter|sandero|sprinter|symbol|transit|transporter|vito)$/;
const OF_VEHICLE =
  /^(?:audi|bmw|chery|citroen|dacia|fiat|ford|honda|hyundai|isuzu|iveco|kia|mercedes|nissan|opel|peugeot|renault|seat|skoda|suzuki|togg|toyota|volkswagen|volvo|vw|eski|kullanilmis|satilan|hususi|ticari|ikinci|el|model|\d+|kapali|kasa|dizel|benzinli|multijet|cargo|van|noter)$/;
const OF_TRADE =
  /^(?:adet|beyaz|\d{1,3}|no|ile|ait|satis\w*|satildi|sat|devir|devri|bedel\w*|fatura\w*|tutar\w*)$/;
/** "Ford Transit", "2. el araç satış bedeli", "34 ABC 123 plakalı kamyonet": a vehicle itself, and nothing that it carried or needs. */
export function namesVehicleAlone(text: string): boolean {
  const words = withoutPlate(text).split(' ').filter(Boolean);
  const isVehicle = (word: string) => VEHICLE.test(word) || MODEL.test(word);
  return (
    (words.some(isVehicle) || PLATE.test(normalizeImportText(text))) &&
    words.every((word) => isVehicle(word) || OF_VEHICLE.test(word) || OF_TRADE.test(word))
  );
}

/** "Polo satışı" may be that of shirts, "Combo" a menu: nothing but the model speaks of a vehicle. */
export const namesModelAlone = (text: string): boolean =>
  normalizeImportText(text)
    .split(' ')
    .every((word) => MODEL.test(word) || OF_TRADE.test(word));

/** "Ford Transit", "Dorse", "Forklift": told to be something else. */
export const namesNoCar = (text: string): boolean =>
  !namesCar(text) && (namesLargerVehicle(text) || NO_CAR.test(withoutPlate(text)));

/** "Araç alımı" and "Fiat alımı" may be that of a car or of a van. */
export const mayNameCar = (text: string): boolean => UNNAMED.test(withoutPlate(text)) || namesMake(text);

const CAR_HIRED =
  /\b(?:arac|araba|otomobil|binek|oto|tasit)(?:i|in|nin)? (?:(?:aylik|uzun|donem|sureli|operasyonel|filo|ayi|ocak|subat|mart|nisan|mayis|haziran|temmuz|agustos|eylul|ekim|kasim|aralik|20\d\d) )*kira|\bkira(?:lik|lanan) (?:binek |oto )?(?:arac|araba|otomobil)(?:i|in)?\b/;
/** Of several months or cars, whose limit is a multiple. */
const OF_SEVERAL = new RegExp(
  `\\b(?:yili?|yillik|senelik|kiralari|\\d{1,2} ?(?:ay|aylik|adet|arac|araba|otomobil)|(?:iki|uc|alti) (?:ay|aylik|arac)|(?:${FOLDED_MONTH_NAMES.join('|')})\\b.* (?:${FOLDED_MONTH_NAMES.join('|')}))\\b`,
);

export function namesCarsRent(text: string): boolean {
  const folded = normalizeImportText(text);
  return CAR_HIRED.test(folded) || (namesMake(text) && /\bkira(?!z)/.test(folded));
}

/** "Araç kirası", "Renault Megane aylık kirası": one month's rent of what may be a passenger car. */
export const namesHiredCar = (text: string): boolean =>
  !OF_SEVERAL.test(normalizeImportText(text)) && namesCarsRent(text);

/** Whoever sells fuel to drivers: where an invoice tells no more than his name, it was bought there. */
const FUEL_SELLER =
  /\bakaryakit|\bpetrol(?!og|kimya)\w*|\b(?:opet|shell|total ?energies|total ?oil|lukoil|alpet|aytemiz|moil|kadoil|sunpet|termopet)\b/;
/** A car is insured, mended and washed like other things. */
const SPENT_ON_CAR =
  /\b(?:otomobil|araba|oto|arac)\w* (?:\w+ )?(?:lasti[kg]|bakim|onarim|tamir|servis|sigorta|kasko|muayene|yikama|yedek|parca|aku|boya|cam|ekspertiz|egzoz|fren|balata|yag|elektri[kg]|gider|masraf)|\b(?:kasko|trafik sigorta|(?:kis|yaz)\w* lasti[kg]|lasti[kg]\w* (?:degisim|tamir|rot|balans))/;
/** Nobody drives them. */
const PUSHED =
  /\b(?:el|bebek|market|alisveris|pazar|servis|yuk|tas[iı]ma) araba|\botomat|\botomasyon|\botopark/;

/** "Lastik" of "Oto Lastik Can" is a tyre, and a tailor's is none. */
const SOLD_FOR_CARS = /\b(?:lasti[kg]|muayene|aku|fren|balata|rot|balans|egzoz|yikama)/;
const SELLS_FOR_CARS = /\b(?:oto|otomotiv|lasti[kg]\w*)\b/;
/** Nobody else inspects them. */
const INSPECTS_CARS = /\btuv ?turk/;

/** Whether a cost's words tell that it was spent on driving, whichever kind of cost it is. */
export function isSpentOnCar(description: string, seller: string | null = null): boolean {
  const [text, soldBy] = [normalizeImportText(description), normalizeImportText(seller)];
  return (
    FUEL_SELLER.test(text) ||
    SPENT_ON_CAR.test(text.replace(PUSHED, '')) ||
    INSPECTS_CARS.test(`${soldBy} ${text}`) ||
    (SOLD_FOR_CARS.test(text) && SELLS_FOR_CARS.test(soldBy))
  );
}

/** Fuel that no car burns. */
export const BURNT_ELSEWHERE =
  /\b(?:jenerator|kalorifer|kazan|soba|mutfak|tup|isitma|is makine|forklift|ekskavator|kepce|vinc)/;
const NEEDED_TO_DRIVE =
  /\b(?:benzin|mazot|motorin|lpg|otogaz|(?:akar)?yakit|hgs|ogs|otoyol|kopru gecis|otopark|mtv|motorlu tasit|motosiklet\w* (?:sigorta|bakim|tamir)|arac muayene)/;

/** Whether a folded text tells that somebody drives a car, and not a van or a lorry. */
export const isSpentOnDriving = (folded: string): boolean =>
  (NEEDED_TO_DRIVE.test(folded) || isSpentOnCar(folded)) &&
  !BURNT_ELSEWHERE.test(folded) &&
  !namesLargerVehicle(folded);

/** Whether what was bought for years is a vehicle: "Otomobil alımı", "Fiat Egea", "Kamyonet". */
export const namesVehicle = (text: string): boolean =>
  [namesVehicleAlone, namesCar, namesLargerVehicle, mayNameCar].some((names) => names(text));
