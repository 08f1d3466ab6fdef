/*
 * Lets the user enter the figures and answers on which the audit result rests, one form per tab.
 * The inputs of the scope are loaded first, then the stored answer for the chosen kind, company
 * and period, and only then is the form mounted. The form works on texts: `FORMS` turns the stored
 * payload into fields and rows, and on saving turns them back. Typed entries remember the version
 * they were typed over, so a record saved meanwhile can be shown as a difference instead of being
 * silently replaced.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { AuditAnswer } from '#shared/contracts/denetim/audit-records.ts';
import type { AuditInputField, AuditInputs } from '#shared/contracts/denetim/audit-risk.ts';
import {
  AUDIT_ANSWER_KIND_TEXT,
  answerPeriodOf,
  answerPeriodText,
  isMarkedParty,
  isMarkedSupplier,
  readPayload,
} from '#shared/denetim/audit/answers.ts';
import type { AuditView } from '#shared/denetim/audit/labels.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { Answered } from '../../../analiz/frame/answered.tsx';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { type AuditScope, type FormKind, VIEW_KINDS } from '../frame/scope.ts';
import { FORMS } from './definitions.ts';
import { RowsEditor } from './rows-editor.tsx';
import { type Field, readTexts, savedOtherwise, type Texts, textsOf } from './texts.ts';
import { useSaveAnswer } from './use-save-answer.ts';

interface PanelProps {
  view: AuditView;
  scope: AuditScope;
  kind: unknown;
  onKindChange(kind: FormKind): void;
}

/**
 * The kind comes in as `unknown` and is checked against the kinds of this view. When it isn't one
 * of them, the first is taken: for the `VDK` view that is `beyan_uyum`.
 */
export function AnswerPanel({ view, scope: { target }, kind: asked, onKindChange }: PanelProps) {
  const kinds = VIEW_KINDS[view];
  const kind = chosenOf<FormKind>(kinds, asked) ?? kinds[0];
  return (
    <Answered query={useApiQuery('denetim.girdiler', target)} what="Denetim riski girdileri">
      {(inputs) => (
        <Card
          title="Veri girişi"
          className="grid-cols-1"
          description={`Dönem: ${answerPeriodText(answerPeriodOf(kind, inputs))}. Girilen bilgiler kaydedilince bulgular hemen yeniden hesaplanır; şirket profili dönemden bağımsızdır.`}
        >
          <TabBar<FormKind>
            tabs={kinds.map((value) => ({ value, label: AUDIT_ANSWER_KIND_TEXT[value] }))}
            value={kind}
            onChange={onKindChange}
          >
            <FormFor
              key={kind}
              kind={kind}
              inputs={inputs}
              companyId={target.companyId}
              periodLabel={answerPeriodOf(kind, inputs)}
            />
          </TabBar>
        </Card>
      )}
    </Answered>
  );
}

interface FormProps {
  kind: FormKind;
  companyId: string;
  periodLabel: string;
  inputs: AuditInputs;
}

/**
 * `slot` is everything but the inputs, and serves both as the query's parameters and as part of
 * the form's key. The query gives a list of which the first entry counts; an empty list leaves
 * `existing` undefined, which means nothing is stored yet.
 */
function FormFor({ inputs, ...slot }: FormProps) {
  // The ledger's rows bring their marks along, and may arrive after the answer that was just saved.
  const marks = [
    inputs.suppliers.rows.filter(isMarkedSupplier),
    inputs.relatedParties.rows.filter(isMarkedParty),
  ];
  // `AnswerForm` builds its starting rows once per mount. The key therefore holds whatever must
  // make it build them again: kind, company, period, months, the stored id and version, and the
  // marked ledger rows. Without the marks in it, rows that arrive after a save would leave the
  // form with the old ones.
  return (
    <Answered query={useApiQuery('denetim.yanitlar', slot)} what="Kayıtlı giriş">
      {([existing]) => (
        <AnswerForm
          key={JSON.stringify([slot, inputs.months, existing?.id, existing?.version, marks])}
          {...{ ...slot, inputs, existing }}
        />
      )}
    </Answered>
  );
}

/** What stands in the form, and over which version it was typed. */
interface Typed {
  /**
   * Is 0 when the entries were typed with no record stored, so a first record saved by someone
   * else also counts as newer.
   */
  version: number;
  values: Texts;
  rows: readonly Texts[];
}

/**
 * Uses `||`, so empty texts are passed over as well as absent ones. A row with `ledgerKey` '' and
 * the name Ada gets the key Ada; an entirely blank third row gets '2'. The position is the last
 * resort because it shifts when rows are added or removed.
 */
const rowKey = ({ month, code, ledgerKey, name }: Texts, index: number) =>
  month || code || ledgerKey || name || String(index);

/**
 * Compares rows by key and not by position, since a new row may be put in front of the others. It
 * walks the saved rows, so a row that exists only among the typed ones is not reported. Where two
 * typed rows share a key, the later one is compared.
 */
function rowsSavedOtherwise(
  columns: readonly Field[],
  saved: readonly Texts[],
  typed: readonly Texts[],
): string[] {
  const own = new Map(typed.map((row, index) => [rowKey(row, index), row]));
  return saved.flatMap((row, index) =>
    savedOtherwise(columns, row, own.get(rowKey(row, index)), row.name || `${index + 1}. satır`),
  );
}

function AnswerForm({ inputs, existing, ...slot }: FormProps & { existing: AuditAnswer | undefined }) {
  const { kind } = slot;
  const { help, fields = [], list, start, finish } = FORMS[kind];
  // Kept in state so that `start` runs on mount only. The optional call leaves `first` undefined
  // for kinds without `start`, such as `sgk`, which then have no rows and just their stored
  // fields.
  const [first] = useState(() => start?.(existing?.payload, inputs));
  // The values from `start` are spread last and win over those read from the payload. `beyan_uyum`
  // needs this: its `noCorrections` tick is worked out from the stored list of corrections.
  const saved: Typed = {
    version: existing?.version ?? 0,
    values: { ...textsOf(fields, readPayload(kind, existing?.payload)), ...first?.values },
    rows: first?.rows ?? [],
  };
  const [typed, setTyped, { begin }] = useKeptEntries(`uyum.denetim.${kind}.${slot.periodLabel}`, saved);
  const { values, rows } = typed;
  // Both setters keep `version` as it was. Typing over an older version must not make the entries
  // look as if they were based on the newer one, or the notice about it would disappear.
  const setValues = (next: Texts) => setTyped({ ...typed, values: next });
  const setRows = (next: readonly Texts[]) => setTyped({ ...typed, rows: next });
  const name = AUDIT_ANSWER_KIND_TEXT[kind];
  const { submit, saving, error } = useSaveAnswer(`${name} kaydedildi; analiz güncellendi.`, () =>
    begin(typed),
  );
  // These are the figures that the system knows for this kind. They give the warnings about
  // differences, and each is matched to its form field by name without the `Minor` ending:
  // `geciciMatrahMinor` looks for `geciciMatrah`.
  const known = inputs.fields.filter((field) => field.kind === kind);
  // Sends the id and version of the stored record along, both undefined on a first save. What
  // `finish` returns is spread over the plain fields, so lists and derived values have the last
  // word in the payload.
  const save = () =>
    submit(() => ({
      ...slot,
      id: existing?.id,
      version: existing?.version,
      payload: { ...readTexts(fields, values), ...finish?.(rows, values) },
    }));
  // `shown` holds the listed suppliers and `total` counts them all. With 300 in the ledger and 200
  // listed, the supplier form says so; with equal numbers the notice is left out.
  const { rows: shown, total } = inputs.suppliers;
  return (
    <div className="grid grid-cols-1 gap-3 text-sm">
      <p className="text-muted">{help}</p>
      {kind === 'tedarikci' && total > shown.length && (
        <Notice>{`Muavindeki ${formatInteger(total)} tedarikçinin en büyük ${formatInteger(shown.length)} tanesi listeleniyor; hesaba tümü girer. Diğerlerinden birini işaretlemek için muavindeki adıyla ekleyin.`}</Notice>
      )}
      {known.map(
        ({ field, difference }) =>
          difference && (
            <Notice key={field} tone="warning">
              {difference}
            </Notice>
          ),
      )}
      {typed.version !== saved.version && (
        <NewerVersion
          savedBy={existing?.updatedByName}
          differences={[
            ...savedOtherwise(fields, saved.values, values),
            ...rowsSavedOtherwise(list?.columns ?? [], saved.rows, rows),
          ]}
          onTake={() => begin(saved)}
        />
      )}
      {fields.length > 0 && (
        <div className="grid grid-cols-3 items-start gap-3">
          {fields.map((field) => (
            <Entry
              key={field.key}
              field={field}
              system={known.find((each) => each.field === field.key.replace(/Minor$/, ''))}
              value={values[field.key] ?? ''}
              onChange={(value) => setValues({ ...values, [field.key]: value })}
            />
          ))}
        </div>
      )}
      {list && <RowsEditor caption={name} list={list} rows={rows} onChange={setRows} />}
      <div className="flex items-center gap-3 border-t pt-3">
        <ActionButton
          permission={existing ? 'edit' : 'create'}
          module="uyum"
          disabled={saving}
          onClick={save}
        >
          {saving ? 'Kaydediliyor…' : 'Kaydet'}
        </ActionButton>
        <div>
          <p className="text-muted text-xs">
            {existing
              ? [
                  `Son kayıt: ${formatDateTime(existing.updatedAt)}`,
                  existing.updatedByName,
                  `sürüm ${existing.version}`,
                ]
                  .filter(Boolean)
                  .join(' · ')
              : 'Bu dönem için kayıt yok; boş alanlar “Bilgi bekleniyor” sayılır.'}
          </p>
          {error && (
            <p role="alert" className="text-danger">
              {error}
            </p>
          )}
        </div>
      </div>
    </div>
  );
}

/**
 * Chooses the control by the field's kind, after first looking at whether the system has fixed the
 * value. All controls work on text, a tick being 'evet' and no tick ''.
 */
function Entry({
  field: { label, kind, hint },
  system,
  ...input
}: {
  field: Field;
  system: AuditInputField | undefined;
  value: string;
  onChange(value: string): void;
}) {
  const { value, onChange } = input;
  // A locked figure shows the system's value, not the typed one. If an older typed value is still
  // stored, a button offers to empty it, as the disabled field gives no way to do so.
  if (system?.locked)
    return (
      <div className="grid gap-1">
        <TextField
          disabled
          numeric
          label={`${label} — sistemden alındı`}
          hint={`${system.detail} Elle girilmez.`}
          value={system.unit === 'para' ? formatMoneyMinor(system.value) : formatInteger(system.value)}
          onChange={onChange}
        />
        {value && (
          <Button
            variant="link"
            className="h-auto justify-start whitespace-normal text-left"
            onClick={() => onChange('')}
          >
            Elle girilen eski değeri temizle ({value})
          </Button>
        )}
      </div>
    );
  if (typeof kind === 'object') return <SelectField label={label} options={labelOptions(kind)} {...input} />;
  if (kind === 'check')
    return (
      <CheckField
        label={label}
        className="self-center"
        checked={value !== ''}
        onChange={(checked) => onChange(checked ? 'evet' : '')}
      />
    );
  // What is left is a date, or an amount, count or other number. The hint joins the field's own
  // words with the system's detail, so a known but unlocked figure is explained while it can still
  // be typed.
  return (
    <TextField
      label={label}
      hint={[hint, system?.detail].filter(Boolean).join(' ')}
      type={kind === 'date' ? 'date' : undefined}
      numeric={kind !== 'date'}
      {...input}
    />
  );
}
