import { beyannameTuruTani, type TitledDeclaration } from '../../belge/taninma/beyanname/declaration-kind.ts';
import { etiketliTutar, type TextLine, textLines } from '../../belge/taninma/beyanname/text-lines.ts';
import type { DeclarationReading } from '../../contracts/beyanname/beyanname.ts';
import type { Decimal } from '../../money/decimal.ts';
import { toMinor } from '../../money/minor.ts';
import { DECLARATION_TOTAL_FIELDS, SIGNED_TOTAL } from '../records/totals.ts';
import { beyannameDonemiCikar } from './declared-period.ts';
import { COMMERCIAL_LOSS, EARLIER_PERIODS, TOTAL_LABELS } from './total-labels.ts';

const HEAD_LINES = 60;
const TAX_NO = /(?:vergi kimlik|\bvkn\b|t\.?c\.? kimlik)\D{0,60}(\d{10,11})(?!\d)/;
const TITLE = /^.{0,40}?[uü]nvan[ıi]?\)?\s*:?\s*(\S.*)$/iu;

const taxNoOf = (head: readonly TextLine[]) => TAX_NO.exec(head.map(({ text }) => text).join(' '))?.[1] ?? '';
const titleOf = (head: readonly TextLine[]) =>
  head.map(({ raw }) => TITLE.exec(raw)?.[1]).find((title) => title && /\p{L}{2}/u.test(title.slice(1))) ??
  '';

function amountOf(lines: readonly TextLine[], kind: TitledDeclaration, key: string): Decimal | undefined {
  const amount = etiketliTutar(lines, TOTAL_LABELS[kind][key] ?? [])?.value;
  if (key !== SIGNED_TOTAL || amount?.gt(0)) return amount;
  // The form has a line for the profit and one for the loss, and prints 0,00 on the other.
  const loss = etiketliTutar(lines, COMMERCIAL_LOSS)?.value;
  return loss && !loss.isZero() ? loss.abs().negated() : amount;
}

function totalsOf(all: readonly TextLine[], kind: TitledDeclaration | null) {
  const found: Pick<DeclarationReading, 'totals' | 'bulunan' | 'eksik'> = {
    totals: {},
    bulunan: [],
    eksik: [],
  };
  if (!kind) return found;
  const lines = all.filter(({ text }) => !EARLIER_PERIODS.test(text));
  for (const { key, label } of DECLARATION_TOTAL_FIELDS[kind]) {
    const amount = amountOf(lines, kind, key);
    const minor = amount ? Number(toMinor(amount)) : Number.NaN;
    if (Number.isSafeInteger(minor)) found.totals[key] = minor;
    found[key in found.totals ? 'bulunan' : 'eksik'].push(label);
  }
  return found;
}

/** What the printed lines of a declaration's PDF say, for a user to check. */
export function beyannameAyristir(printed: readonly string[]): DeclarationReading {
  const lines = textLines(printed);
  const head = lines.slice(0, HEAD_LINES);
  const kind = beyannameTuruTani(lines);
  const donem = beyannameDonemiCikar(lines);
  const { totals, bulunan, eksik } = totalsOf(lines, kind);
  const isSure = donem !== null && bulunan.length > eksik.length;
  return {
    kind,
    donem,
    totals,
    bulunan,
    eksik,
    unvan: titleOf(head),
    vkn: taxNoOf(head),
    guven: bulunan.length ? (isSure ? 'yuksek' : 'orta') : 'dusuk',
    uyarilar: [
      ...(kind ? [] : ['Beyannamenin türü başlığından anlaşılamadı; türü siz seçin.']),
      ...(donem ? [] : ['Beyannamenin dönemi okunamadı; dönemi siz yazın.']),
      ...(eksik.length ? [`Şu tutarlar PDF’te bulunamadı: ${eksik.join(', ')}.`] : []),
    ],
  };
}

/** The tax authority's XML differs by form and version, so no amount is taken from it. */
export const beyannameXmlAyristir = (xml: string): { message: string } => ({
  message: /<(\w+:)?beyanname\b/i.test(xml)
    ? 'Beyanname XML’inden tutar okunmaz. Türü, dönemi ve tutarları elle girin ya da beyannamenin PDF çıktısını seçin.'
    : 'Seçilen XML dosyası bir beyannameye benzemiyor. Tutarları elle girin ya da beyannamenin PDF çıktısını seçin.',
});

export const xmlReading = (xml: string): DeclarationReading => ({
  kind: null,
  donem: null,
  unvan: '',
  vkn: '',
  totals: {},
  bulunan: [],
  eksik: [],
  guven: 'dusuk',
  uyarilar: [beyannameXmlAyristir(xml).message],
});
