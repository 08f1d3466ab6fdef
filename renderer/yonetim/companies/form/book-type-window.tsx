/*
 * Asks for a year, the kind of business and the amounts which that kind needs, then sends them off
 * for a book type suggestion. KINDS drives both the fields drawn and the amounts checked and sent,
 * so the two can't drift apart. The answer is shown under the fields, and its button passes the
 * book type to the parent, which has to close the window itself. Any edit clears the errors and
 * the old answer.
 */
import { type FormEvent, useId, useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { type FieldErrorMap, requiredMoney } from '#kit/fields/field-conversion.ts';
import { Notice } from '#kit/fields/notice.tsx';
import { MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { BOOK_TYPE_LABELS, type BookType } from '#shared/sirket/companies/book-types.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

/**
 * The keys serve as field keys, error keys and names in the request at once, so renaming one
 * changes what the operation receives.
 */
const AMOUNT_LABELS = {
  yillikAlisMinor: 'Yıllık mal alışı',
  yillikSatisMinor: 'Yıllık satış',
  isHasilatiMinor: 'Yıllık iş hasılatı',
} as const;
type Amount = keyof typeof AMOUNT_LABELS;

/** The amounts by which the law measures each kind of business: with one missing, the answer would rest on nothing. */
const KINDS: Readonly<Record<string, { label: string; amounts: readonly Amount[] }>> = {
  alim_satim: { label: 'Mal alıp satar', amounts: ['yillikAlisMinor', 'yillikSatisMinor'] },
  diger: { label: 'Başka iş yapar (hizmet gibi)', amounts: ['isHasilatiMinor'] },
  birlikte: { label: 'İkisini birlikte yapar', amounts: ['yillikSatisMinor', 'isHasilatiMinor'] },
};
/**
 * The keys of KINDS become the option values, and the chosen one is sent as isTuru.
 */
const KIND_OPTIONS = Object.entries(KINDS).map(([value, { label }]) => ({ value, label }));

interface Props {
  onOpenChange(open: boolean): void;
  onChosen(bookType: BookType): void;
}

/** Compares a year's amounts with the limits of the law and offers the book type that follows. */
export function BookTypeWindow({ onOpenChange, onChosen }: Props) {
  // Ties the submit button in the footer to the form, since the button stands outside the form
  // element.
  const formId = useId();
  // Starts with the last full year: opened in 2026 it shows 2025. The year stays text while it is
  // edited and becomes a number only when sent.
  const [year, setYear] = useState(String(new Date().getFullYear() - 1));
  const [kind, setKind] = useState('alim_satim');
  // Amounts survive a change of kind, so sales typed for "alim_satim" are still there for
  // "birlikte". Amounts that the current kind doesn't use stay here but aren't sent.
  const [typed, setTyped] = useState<Partial<Record<Amount, string>>>({});
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const suggest = useApiMutation('uyum.defterTuruOnerisi', { onError: notifyError });
  const amounts = KINDS[kind]?.amounts ?? [];

  // Every edit of a field goes through here. Without the reset, a suggestion worked out from the
  // old amounts would stand beside the new ones and could still be chosen.
  const change = (apply: () => void) => {
    apply();
    setErrors({});
    suggest.reset();
  };
  const submit = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault();
    // The window stands over the company's form, to which the event would go on.
    event.stopPropagation();
    const found: FieldErrorMap = {};
    // Accepts 2000 to 2099 only; "25" and "1999" are refused.
    if (!/^20\d\d$/.test(year)) found.year = 'Yılı dört rakamla yazın.';
    // requiredMoney also writes into found when an amount is not acceptable, so this has to run
    // before found is looked at below. Only the amounts of the chosen kind are checked.
    const given = Object.fromEntries(
      amounts.map((key) => [
        key,
        requiredMoney(found, key, typed[key] ?? '', 'Bu tutar gerekli; yoksa 0 yazın.'),
      ]),
    );
    setErrors(found);
    // One error is enough to hold the request back. For "diger" the payload is the year, isTuru
    // and isHasilatiMinor alone.
    if (!Object.keys(found).length) suggest.mutate({ year: Number(year), isTuru: kind, ...given });
  };

  return (
    <PencereCercevesi
      open
      onOpenChange={onOpenChange}
      title="Defter türü önerisi"
      description="Bir yılın tutarları VUK md. 177'deki hadlerle karşılaştırılır."
      size="sm"
      footer={
        <Button type="submit" form={formId} disabled={suggest.isPending}>
          {suggest.isPending ? 'Karşılaştırılıyor…' : 'Karşılaştır'}
        </Button>
      }
    >
      <form id={formId} noValidate onSubmit={submit} className="grid gap-4">
        <div className="grid grid-cols-[7rem_1fr] gap-4">
          <NumberField
            label="Yıl"
            value={year}
            error={errors.year}
            onChange={(value) => change(() => setYear(value))}
          />
          <SelectField
            label="İşletme ne yapar?"
            value={kind}
            options={KIND_OPTIONS}
            onChange={(value) => change(() => setKind(value))}
          />
        </div>
        {amounts.map((key) => (
          <MoneyField
            key={key}
            required
            label={AMOUNT_LABELS[key]}
            value={typed[key] ?? ''}
            error={errors[key]}
            onChange={(value) => change(() => setTyped({ ...typed, [key]: value }))}
          />
        ))}
        {suggest.data && <Suggestion data={suggest.data} onChosen={onChosen} />}
      </form>
    </PencereCercevesi>
  );
}

/**
 * Without a suggested book type the notice turns into a warning and has no button, but the
 * reasoning and any limits are still shown. The remark on unverified limits appears only when
 * there are limits to list.
 */
function Suggestion({
  data: { onerilenDefter, gerekce, gecis, hadler, parametersVerified },
  onChosen,
}: Pick<Props, 'onChosen'> & { data: OperationOutput<'uyum.defterTuruOnerisi'> }) {
  return (
    <Notice tone={onerilenDefter ? 'info' : 'warning'}>
      <div className="grid justify-items-start gap-2">
        <p>{gerekce}</p>
        {gecis && <p>{gecis}</p>}
        <ul className="text-muted text-xs tabular-nums">
          {hadler.map(({ code, label, valueMinor }) => (
            <li key={code}>
              {label}: {formatMoneyMinor(valueMinor)}
            </li>
          ))}
        </ul>
        {hadler.length > 0 && !parametersVerified && (
          <p className="text-xs">Hadler henüz doğrulanmadı; Parametreler ekranından denetleyin.</p>
        )}
        {onerilenDefter && (
          <Button size="sm" variant="outline" onClick={() => onChosen(onerilenDefter)}>
            {BOOK_TYPE_LABELS[onerilenDefter]} seç
          </Button>
        )}
      </div>
    </Notice>
  );
}
