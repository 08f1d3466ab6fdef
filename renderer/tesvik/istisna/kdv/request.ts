// Between the texts of a wizard and its request.
import type { WizardDefinition } from '#kit/wizard/engine/definition.ts';
import {
  EMPTY_FIELD,
  fieldOf,
  isFieldVisible,
  setFieldValue,
  type WizardState,
} from '#kit/wizard/engine/state.ts';
import type { IstisnaContext } from '#shared/contracts/tesvik/istisna/operations.ts';
import { type KdvWizardInput, kdvWizardInputSchema } from '#shared/tesvik/istisna/kdv/input.ts';
import {
  G20_COMPONENT_KINDS,
  IMPORT_LINE_KINDS,
  type KdvWizard,
  SERVICE_EXPORT_KINDS,
} from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { minorToMoneyText, tryParseMoneyText } from '#shared/text/money-input.ts';

/**
 * Suffixes of the two software entries in the form: '' stands for `softwareKind` and
 * `softwareAmount`, '2' for `softwareKind2` and `softwareAmount2`.
 */
const SOFTWARE = ['', '2'] as const;

type Entered = ReadonlyMap<string, string | number>;

/** What was typed, by the request's own names; amounts in kuruş, open questions as such. */
function enteredOf({ fields }: WizardDefinition, state: WizardState): Entered {
  const entered = new Map<string, string | number>();
  for (const field of fields) {
    const { value } = fieldOf(state, field.key);
    // A hidden field counts as empty, so an answer left over from a branch the user has since left
    // does not reach the request.
    const text = isFieldVisible(field, state) ? value.trim() : '';
    if (!text) continue;
    if (field.kind !== 'money') entered.set(field.key, text);
    else {
      // The amount is stored under the field's key plus 'Minor', so `machineAmount` becomes
      // `machineAmountMinor`. Text that does not parse is left out, and the schema then sees the
      // value as absent.
      const read = tryParseMoneyText(text);
      if (read.ok && read.minor !== null) entered.set(`${field.key}Minor`, Number(read.minor));
    }
  }
  return entered;
}

/**
 * Makes one part for each kind with an amount, in the order of `kinds`; the form has a single
 * rate, which all parts share. `amount` names the property that takes the figure: 'bakim_destek'
 * with 50000 gives key and kind 'bakim_destek' and `amountMinor: 50000`. The test is for
 * undefined, so an entered 0 still makes a part.
 */
function partsOf(entered: Entered, kinds: readonly string[], amount: string) {
  const rate = entered.get('rate');
  return kinds.flatMap((kind) => {
    const minor = entered.get(`${kind}Minor`);
    return minor === undefined ? [] : [{ key: kind, kind, rate, [amount]: minor }];
  });
}

/**
 * Here the chosen kind decides, not the amount: a kind without an amount still makes a part,
 * leaving the schema to judge it, while an amount without a kind is dropped.
 */
const softwareOf = (entered: Entered) =>
  SOFTWARE.flatMap((suffix) => {
    const kind = entered.get(`softwareKind${suffix}`);
    const amountMinor = entered.get(`softwareAmount${suffix}Minor`);
    return kind ? [{ key: `software${suffix}`, kind, amountMinor, rate: entered.get('rate') }] : [];
  });

function listsOf(wizard: KdvWizard, entered: Entered): object {
  switch (wizard) {
    case 'gecici20':
      // Support has one amount field but a separate choice of kind. The part keeps the key
      // 'bakim_destek' while its kind may become another one, such as 'guncelleme'; `textsOf`
      // undoes this on reopening.
      return {
        components: [
          ...softwareOf(entered),
          ...partsOf(entered, G20_COMPONENT_KINDS, 'amountMinor').map((part) =>
            part.kind === 'bakim_destek' ? { ...part, kind: entered.get('supportKind') ?? part.kind } : part,
          ),
        ],
      };
    case 'hizmet_ihracati':
      return { components: partsOf(entered, SERVICE_EXPORT_KINDS, 'amountMinor') };
    case 'ithalat':
      return { lines: partsOf(entered, IMPORT_LINE_KINDS, 'vatBaseMinor') };
    case 'm13': {
      // The form holds at most one event; a date without a kind makes none.
      const [kind, date] = [entered.get('eventKind'), entered.get('eventDate')];
      return { events: kind ? [{ kind, date }] : [] };
    }
    case 'd13':
      return {};
  }
}

/** The request of a filled wizard; none while something in it is wrong. */
export function kdvRequestOf(
  wizard: KdvWizard,
  definition: WizardDefinition,
  state: WizardState,
): KdvWizardInput | null {
  const entered = enteredOf(definition, state);
  // The same values are offered at the top level and again under `vat`, and the schema decides
  // what is accepted. `wizard` comes last in the object, so no entered value can replace it. A
  // failed parse has no data and ends as null.
  const values = Object.fromEntries(entered);
  return (
    kdvWizardInputSchema.safeParse({ ...values, ...listsOf(wizard, entered), vat: values, wizard }).data ??
    null
  );
}

function textsOf(input: KdvWizardInput): Map<string, string> {
  const texts = new Map<string, string>();
  // Strings are kept as they are; a number is taken for an amount and loses its 'Minor' ending, so
  // `machineAmountMinor` fills `machineAmount`. Null, lists and objects are ignored, which lets
  // the loop below run over the whole input.
  const put = (key: string, value: unknown) => {
    if (typeof value === 'string') texts.set(key, value);
    if (typeof value === 'number') texts.set(key.replace(/Minor$/, ''), minorToMoneyText(value));
  };
  // Lifts the values under `vat` to the top level; on an equal key they win over the outer ones.
  for (const [key, value] of Object.entries({ ...input, ...('vat' in input && input.vat) })) put(key, value);
  if ('events' in input)
    for (const { kind, date } of input.events.slice(0, 1)) {
      put('eventKind', kind);
      put('eventDate', date);
    }
  const parts = 'components' in input ? input.components : 'lines' in input ? input.lines : [];
  for (const { key, kind, rate, ...part } of parts) {
    // The first suffix is '', which is falsy, so a hit has to be told from a miss by comparing
    // with undefined.
    const software = SOFTWARE.find((suffix) => key === `software${suffix}`);
    if (software !== undefined) put(`softwareKind${software}`, kind);
    // Reverses the support choice made in `listsOf`: a part of kind 'guncelleme' with 50000 puts
    // 'guncelleme' into `supportKind` and the text for 50000 into `bakim_destek`, the only amount
    // field that support has.
    const price = kind === 'guncelleme' ? 'bakim_destek' : kind;
    if (price === 'bakim_destek') put('supportKind', kind);
    put(
      software === undefined ? price : `softwareAmount${software}`,
      'vatBaseMinor' in part ? part.vatBaseMinor : part.amountMinor,
    );
    // All parts were given the same rate, so writing it once per part leaves the one value the
    // form needs.
    put('rate', rate);
  }
  return texts;
}

/** A saved run's input as if it had just been typed, to correct it and save it anew. */
export function reopened(
  { fields }: WizardDefinition,
  state: WizardState,
  input: KdvWizardInput,
): WizardState {
  const texts = textsOf(input);
  // Every field of the definition is rebuilt, so one without a stored text ends up empty instead
  // of keeping what was typed before. The stored answer 'bilinmiyor' goes back to the `unknown`
  // flag with an empty value.
  const filled = fields.map(({ key }) => {
    const text = texts.get(key) ?? '';
    const unknown = text === 'bilinmiyor';
    return [key, { ...EMPTY_FIELD, value: unknown ? '' : text, unknown }] as const;
  });
  return { ...state, fields: Object.fromEntries(filled) };
}

type Certificate = IstisnaContext['certificates'][number];

/**
 * Only what `withCertificate` reads, so a caller need not hold a complete certificate.
 */
interface NamedCertificate extends Pick<Certificate, 'id' | 'certificateNo'> {
  machines: readonly Pick<Certificate['machines'][number], 'amountMinor' | 'currency'>[];
}

/** Fills in what a certificate tells of a purchase, in the place of what another one had told. */
export function withCertificate(
  definition: WizardDefinition,
  state: WizardState,
  certificate: NamedCertificate | undefined,
): WizardState {
  // Clears only what an earlier certificate had filled in and the user has not overridden; typed
  // answers stay. The source kind 'belge' set further down is what makes this recognisable on the
  // next change.
  const cleared = ['certificateHolder', 'machineAmount'].filter((key) => {
    const { source, override } = fieldOf(state, key);
    return source?.kind === 'belge' && !override;
  });
  const blank = {
    ...state,
    fields: { ...state.fields, ...Object.fromEntries(cleared.map((key) => [key, EMPTY_FIELD])) },
  };
  // With no certificate chosen, taking back the old one's values is all there is to do.
  if (!certificate) return blank;
  const { id: ref, certificateNo, machines } = certificate;
  const held = setFieldValue(definition, blank, 'certificateHolder', 'evet', {
    source: { kind: 'belge', ref, label: `Yatırım teşvik belgesi: ${certificateNo}` },
  });
  // Amounts in other currencies cannot be added to lira and are skipped: TRY 100000, USD 50000 and
  // TRY 25000 give 125000.
  const total = machines.reduce(
    (sum, { currency, amountMinor }) => (currency === 'TRY' ? sum + amountMinor : sum),
    0,
  );
  // A total of 0 means no usable lira amount, so the field is not filled with a zero that would
  // look like an answer.
  return total > 0
    ? setFieldValue(definition, held, 'machineAmount', minorToMoneyText(total), {
        source: { kind: 'belge', ref, label: `Belge makine listesi (${machines.length} kalem, TL)` },
      })
    : held;
}
