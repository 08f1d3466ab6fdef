// What a cell of a staff list says of somebody's insurance, pay or employment.
import { parseImportCurrency } from '../../../../banka/liste/cells.ts';
import { monthOf } from '../../../../dates/months.ts';
import { normalizeImportText, readDate, readNumber } from '../../../../sheets/list-cells.ts';
import { currencyCalled } from '../../../../sheets/money-cell.ts';
import { type Cell, cellText } from '../../../../sheets/sheet.ts';
import { HAS_LEFT } from '../../../uygunluk/employee-cells.ts';
import { saysNo, saysYes } from '../columns/cells.ts';
import type { Topic } from './topics.ts';

/** What a cell says of somebody, whatever its heading. */
export type Trait =
  | 'ordinary'
  | 'pensioner'
  /** Premiums of a kind that the payroll doesn't calculate. */
  | 'special'
  | 'monthly'
  | 'net'
  /** By the day, the hour or the piece. */
  | 'byTime'
  | 'foreign'
  | 'left'
  /** Employed, but without pay. */
  | 'away';

const WORDS: readonly (readonly [Trait, RegExp])[] = [
  [
    'ordinary',
    /\b(emekli|sgdp) (degil|olmayan)|^(normal|(tum|butun) (sigorta )?kol(lari?|lar)?( tabi)?|4 ?(1 )?a|sigortali|zorunlu|hizmet akdi)$/,
  ],
  [
    'pensioner',
    /^((calisan )?emekli|emekli calisan|sgdp( ?li)?|emekli sgdp|sgdp emekli|emekli (personel|isci|eleman)|emekliligi var|(?!(es|esi|baba|babasi|anne|annesi|henuz|yakinda)\b)\w+ emekli(si)?)$|\bdestek prim|^belge 0*2$|\bemekli oldu\b(?!.*\b(ayrildi|cikti|cikis)\b)/,
  ],
  [
    'special',
    /^((aday )?cirak|stajy?er|kursiyer|bursiyer)\b|\b(stajy?eri|mesem|iep|isbasi egitim\w*|huzur hakki)\b|^(freelance\w*|serbest calisan|fatura(li|si)?|(serbest )?(meslek )?makbuz(u|lu)?|(taseron|alt isveren)( (personel|isci|eleman|calisan)\w*)?)$|^(staj|4 ?(1 )?[bc]|bag ?kur(lu)?|emekli sandigi|sigortasiz|((sirket|firma) )?(ortak|ortagi)|belge 0*([3-9]|[1-9]\d+))$|^(?!.*\b(yok|degil|bitti|doldu)\b).*\b((sgk|ssk|sigorta|prim)( prim\w*)?( \w+dan| \w+den)? muaf\w*|sosyal guvenlik sozlesme\w*)/,
  ],
  ['net', /^nettir$|^(aylik )?net(ten)?( (ucret|maas|anlasma)(li|t[iu]r)?)?$|^(gunluk|saatlik) net$/],
  [
    'byTime',
    /^(gunluk|gundelik|gunlukcu|yevmiye(li)?|saatlik|((iki|2) )?haftalik|15 gunluk|parca basi|goturu|akort)( (ucret(li)?|maas|brut))?$/,
  ],
  [
    'monthly',
    /^(brut(ten)?|aylik|ay|maktu|sabit|(aylik|maktu|sabit) (brut|ucret(li)?|maas)|brut (aylik|ucret|maas))$/,
  ],
  ['foreign', /^(eur|euro|avro|usd|(abd |amerikan )?dolari?|gbp|(ingiliz )?sterlini?)$/],
  [
    'away',
    /^((ucretsiz|dogum|analik) (izin(de|li)?|izni(nde)?|rapor\w*)|asker(de|lik(te)?|e gitti)|tutuklu|((is )?(sozlesme(si)?|akdi) |(sezon|mevsim|kis)\w* )?aski(da|si(nda)?|ya alindi)?|(ise|henuz|daha) (ise )?baslamadi)$/,
  ],
  ['left', HAS_LEFT],
];

export const traitOfWord = (text: string): Trait | undefined =>
  WORDS.find(([, words]) => words.test(text))?.[0];

export const ASIDE = /[()/,;]| [-–] /;
/** Beside something else these count, too: "Bekçi (emekli)", "Usta - SGDP". */
const SAID_ASIDE: readonly (Trait | undefined)[] = ['pensioner', 'special', 'net', 'left', 'away'];
const traitAside = (cell: Cell): Trait | undefined => {
  const parts = cellText(cell).split(ASIDE);
  const traits = parts.length > 1 ? parts.map((part) => traitOfWord(normalizeImportText(part))) : [];
  return traits.find((trait) => SAID_ASIDE.includes(trait));
};

/** A column of its own may be for those of one kind: "Stajyer", "02 belge türü". */
export function traitOfHeading(title: Cell): Trait | undefined {
  const text = normalizeImportText(title).replace(/ (mi|mu)$/, '');
  const [, before, after] = /^(\d+) belge\b|\bbelge (?:tur\w* )?(?:kod\w* )?(\d+)$/.exec(text) ?? [];
  const trait = traitOfWord((before ?? after) ? `belge ${before ?? after}` : text);
  return SAID_ASIDE.includes(trait) ? trait : undefined;
}

/** Of a status that says no more than that somebody works. */
export const IS_THERE =
  /^(a|aktif|calisiyor|calisan|calismakta|devam( ediyor)?|izinli|yillik izin(de|li)?|rapor(lu)?|deneme( sureli| suresi\w*)?|tam zamanli|yari zamanli|yeni|hesaplandi)\b/;

export function traitUnder(
  topic: Topic | undefined,
  text: string,
  cell: Cell,
  period: string,
): Trait | undefined {
  switch (topic) {
    case 'document': {
      // The codes of the premium declaration: 1 for all branches, 2 for the support premium.
      const code = /^\d+/.exec(text)?.[0];
      return code
        ? (([undefined, 'ordinary', 'pensioner'] as const)[Number(code)] ?? 'special')
        : traitOfWord(text);
    }
    case 'pension':
      // He may draw one only later.
      if (readDate(cell)) return monthOf(readDate(cell) ?? '') <= period ? 'pensioner' : undefined;
      // Some lists give the premium itself: only who draws a pension has one.
      return saysYes(cell) || readNumber(cell).value?.gt(0) ? 'pensioner' : traitOfWord(text);
    case 'pay':
      if (/\bnet|^n$/.test(text)) return 'net';
      if (/^[ab]$/.test(text)) return 'monthly';
      if (/^[gs]$/.test(text)) return 'byTime';
      if (/\b(gun|saat|hafta|yil|yevmiye|parca)/.test(text)) return 'byTime';
      return parseImportCurrency(cell) ? traitUnder('currency', text, cell, period) : traitOfWord(text);
    case 'active':
      if (saysNo(cell) || text === 'p') return 'left';
      return saysYes(cell) || IS_THERE.test(text) ? 'monthly' : (traitOfWord(text) ?? traitAside(cell));
    case 'currency':
      if (saysNo(cell)) return undefined;
      return parseImportCurrency(cell) === 'TRY' || /\blira/.test(text) ? 'monthly' : 'foreign';
    default:
      return (currencyCalled(cell) ?? 'TRY') !== 'TRY' ? 'foreign' : (traitOfWord(text) ?? traitAside(cell));
  }
}
