// Entries that may be posted in more than one accepted way, and the way that a company prefers.
import { parseJson } from '../../wire/parse-json.ts';
import { accountName } from './account-names.ts';
import type { JournalEntryChoice, JournalEntryProposal } from './proposal.ts';

/**
 * The default is kept apart from the options, so their order in a list doesn't decide which one
 * applies.
 */
interface JournalChoice {
  label: string;
  options: readonly { value: string; label: string }[];
  defaultValue: string;
}

/**
 * The default account also becomes the first option. Each label joins the code and its name, so a
 * missing name would leave a bare code on screen.
 */
const accounts = (label: string, defaultValue: string, ...others: string[]): JournalChoice => ({
  label,
  options: [defaultValue, ...others].map((value) => ({ value, label: `${value} ${accountName(value)}` })),
  defaultValue,
});

/**
 * Object.entries puts integer-like keys first, whatever order they are written in: the options of
 * kidemYontemi come out as 372, 472, gider. Nothing may therefore take the first option for the
 * default.
 */
const methods = (label: string, defaultValue: string, options: Record<string, string>): JournalChoice => ({
  label,
  options: Object.entries(options).map(([value, name]) => ({ value, label: name })),
  defaultValue,
});

/**
 * The keys and option values end up in saved entries and stored preferences. Renaming one makes
 * the old selection count as unknown, and the default takes its place.
 */
export const JOURNAL_CHOICES = {
  giderYeri: accounts('Gider hesabı', '770', '730', '740', '750', '760'),
  personelGiderYeri: accounts('Personel gideri hesabı', '770', '720', '730', '740', '750', '760'),
  kkegIzleme: methods('KKEG’nin izlendiği yer', '689', {
    '689': '689 hesabında',
    nazim: 'Nazım hesaplarda (950 / 951)',
  }),
  mdvHesabi: accounts('Değerlenen kıymetlerin hesabı', '253', '251', '252', '254', '255', '256'),
  ydVergiKaydi: accounts('Yeniden değerleme vergisinin hesabı', '689', '770'),
  sgkTesvikKaydi: methods('SGK teşvikinin kaydı', 'gelir', {
    gelir: 'Gelir olarak (602)',
    gider: 'Personel giderinden düşülerek',
  }),
  kidemYontemi: methods('Kıdem tazminatının kaydı', 'gider', {
    gider: 'Doğrudan gider',
    '372': '372 Kıdem Tazminatı Karşılığı (kısa vadeli)',
    '472': '472 Kıdem Tazminatı Karşılığı (uzun vadeli)',
  }),
  taksitYonu: methods('İşlemin yönü', 'alis', { alis: 'Taksitli alış', satis: 'Taksitli satış' }),
  alisHesabi: accounts('Alış hesabı', '153', '150', '253', '254', '255', '770'),
  krediHesabi: accounts('Kredi hesabı', '300', '303', '400'),
  menkulKiymetHesabi: accounts('Menkul kıymet hesabı', '112', '111', '118'),
  kdvTevkifatHesabi: accounts('Tevkif edilen KDV’nin hesabı', '360', '391'),
  smmKarsiHesap: accounts('Ödenecek tutarın hesabı', '320', '336', '102', '100'),
} as const satisfies Record<string, JournalChoice>;
export type JournalChoiceKey = keyof typeof JOURNAL_CHOICES;

/** The chosen option by the choice's key. */
export type JournalSelections = Readonly<Record<string, string>>;

/**
 * A map lets any text be looked up: a stored key such as "constructor" finds nothing here, where a
 * plain object would return an inherited member.
 */
const choicesByKey = new Map<string, JournalChoice>(Object.entries(JOURNAL_CHOICES));

/**
 * For keys that come from definitions, where an unknown one is a programming error. Stored keys go
 * through isJournalOption instead, which answers false.
 */
function requireChoice(key: string): JournalChoice {
  const choice = choicesByKey.get(key);
  if (!choice) throw new Error(`Tanımsız yevmiye tercihi: ${key}`);
  return choice;
}

export const isJournalOption = (key: string, value: unknown): value is string =>
  choicesByKey.get(key)?.options.some((option) => option.value === value) ?? false;

/** What a builder reads: the selected option, else the choice's default. */
export const chosen = (selections: JournalSelections, key: JournalChoiceKey): string =>
  selections[key] ?? JOURNAL_CHOICES[key].defaultValue;

/** Every way to answer the choices: all defaults first, the last key varying fastest. */
export const combinations = (keys: readonly string[]): JournalSelections[] =>
  keys.reduce<JournalSelections[]>(
    (selections, key) => {
      // Without keys the reduce returns its single empty selection, so an entry without choices
      // still gets exactly one variant.
      const { options, defaultValue } = requireChoice(key);
      // The set puts the default in front and drops its second appearance among the options: 372,
      // 472, gider becomes gider, 372, 472.
      const values = [...new Set([defaultValue, ...options.map(({ value }) => value)])];
      // Each step multiplies the list: alisHesabi with 6 options and taksitYonu with 2 give 12
      // selections.
      return selections.flatMap((selection) => values.map((value) => ({ ...selection, [key]: value })));
    },
    [{}],
  );

export const choiceList = (keys: readonly string[], selection: JournalSelections): JournalEntryChoice[] =>
  keys.map((key) => {
    // The options are stored with the entry, so it can still be shown and selected from after the
    // choices here have changed.
    const { label, options, defaultValue } = requireChoice(key);
    return { key, label, options: [...options], value: selection[key] ?? defaultValue };
  });

/** A saved entry keeps the options of its day, among which today's selection may not be. */
export function resolveChoiceValue(choice: JournalEntryChoice, selections: JournalSelections): string {
  // Looks only among the entry's own options. An undefined wish matches none, which lets the chain
  // below move on.
  const offered = (wanted?: string) => choice.options.find(({ value }) => value === wanted)?.value;
  // The order is the user's selection, today's default, the entry's first option and last its own
  // value. With 999 wanted for giderYeri, the first step fails and 770 is taken. The outcome
  // depends only on the shared options, so sibling variants agree on it and one of them is picked.
  return (
    offered(selections[choice.key]) ??
    offered(choicesByKey.get(choice.key)?.defaultValue) ??
    choice.options[0]?.value ??
    choice.value
  );
}

/** The variants that the selections ask for; screens and documents show the same. */
export const selectJournalEntries = (
  journal: readonly JournalEntryProposal[] | undefined,
  selections: JournalSelections = {},
): JournalEntryProposal[] =>
  (journal ?? []).filter(({ choices = [] }) =>
    choices.every((choice) => choice.value === resolveChoiceValue(choice, selections)),
  );

export const journalPreferenceKey = (companyId: string): string => `muhasebe.tercihler.${companyId}`;

/** What a stored text holds of the choices and options that exist today. */
export function parseSelections(text: string | null | undefined): JournalSelections {
  const stored = parseJson(text ?? '');
  // The null test is needed because typeof null is "object" too.
  if (typeof stored !== 'object' || stored === null) return {};
  // A list gets this far, but its keys are indexes such as "0", which name no choice, so it ends
  // as an empty selection.
  return Object.fromEntries(Object.entries(stored).filter(([key, value]) => isJournalOption(key, value)));
}
