/*
 * Lets the user work out the wage incentive of one employee for one month, and save it. The page
 * holds the form entries and passes them down to a calculator that is keyed by company. Both
 * buttons turn the entries into a request through the same `read` step, which also fills the field
 * errors; calculating then shows a result beside the form, while saving sends the inputs to be
 * stored. A result remembers the entries it was made from, so a later edit marks it as outdated
 * instead of hiding it. The saved runs are listed underneath.
 */
import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { MoneyField, NumberField } from '#kit/fields/typed-fields.tsx';
import { CalculatorBar } from '#kit/form/calculator-bar.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { labelOptions } from '#kit/form/label-options.ts';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useErrorsInView, useResultInView } from '#kit/page/use-result-in-view.ts';
import type { ArgeTesvikSonucu } from '#shared/contracts/tesvik/personel/views.ts';
import { PREMIUM_CONDITION_LABELS } from '#shared/tesvik/personel/premium.ts';
import { ARGE_WAGE_PATH } from '#shared/tesvik/personel/records.ts';
import { call } from '../../app/api/call.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { bind, bindCheck, DISABILITY_OPTIONS, EmployeeChecks } from '../../uyum/bordro/cerceve/fields.tsx';
import { type FieldErrorMap, typedFieldErrors } from '../kit/convert.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { ArgeLinks, ArgeStaffHeader } from './frame.tsx';
import { currentMonth, openingMonth, periodOptions, YES_NO_LABELS } from './texts.ts';
import { emptyWageForm, type WageForm, wageRequestOf } from './wage-request.ts';
import { WageResult } from './wage-result.tsx';
import { SavedRuns } from './wage-runs.tsx';

/**
 * The entries are held here and not in `Calculator`, whose state is dropped whenever the company
 * changes. Without a company neither the form nor the saved runs are mounted, and the reason from
 * the scope is shown in their place. The header follows the month chosen in the form, not the
 * application's period, which only goes into the initial entries.
 */
export function UcretTesvikPage() {
  const { companyId, companyReason } = useTesvikScope();
  const { period } = useAppContext();
  const [values, setValues] = useKeptEntries('tesvik.ucret', () => emptyWageForm(openingMonth(period)));
  return (
    <div className="grid grid-cols-1 gap-4">
      <ArgeStaffHeader
        title="Ücret Teşviki Hesabı"
        description="Bir personelin bir aylık ücretinde terkin edilecek gelir vergisi ve 05746 prim desteği; iki ayrı sonuç."
        month={values.period}
      />
      {companyId ? (
        <Calculator key={companyId} companyId={companyId} values={values} onChange={setValues} />
      ) : (
        <ScopeNeeded description={companyReason} />
      )}
      <ArgeLinks current={ARGE_WAGE_PATH} />
    </div>
  );
}

/**
 * Shared by the premium conditions and the general discount question. Those selects also have the
 * empty choice 'Yanıtlanmadı', so an unanswered question stays distinct from a "no".
 */
const ANSWERS = labelOptions(YES_NO_LABELS);

interface Props {
  companyId: string;
  values: WageForm;
  /**
   * Takes the whole form, not a patch; `form.set` below does the merging.
   */
  onChange(values: WageForm): void;
}

/**
 * `values` comes from the page, while errors, the outcome and the staff month are local. The key
 * on this component therefore clears a result of the former company when another one is chosen.
 */
function Calculator({ companyId, values, onChange }: Props) {
  const [errors, setErrors] = useState<FieldErrorMap>({});
  // Replaced only when a calculation succeeds. After a refused one the earlier result stays on
  // screen, and its `key` tells whether it still belongs to the entries.
  const [outcome, setOutcome] = useState<{ key: string; result: ArgeTesvikSonucu } | null>(null);
  // The ref goes on the result section, whose `tabIndex` of -1 lets code focus it without adding a
  // stop to the tab order.
  const resultBox = useResultInView<HTMLElement>(outcome);
  useErrorsInView(errors);
  // The list is the same in every month: another one must not empty the choice while it loads.
  const [listed] = useState(currentMonth);
  // Uses the month fixed at mount, not `values.period`. Until the answer arrives `staff` is
  // undefined and the employee select gets an empty list.
  const { data: staff } = useApiQuery('argeBordro.personel', { companyId, period: listed });
  const save = useApiMutation('argeBordro.hesapKaydet');
  // A fingerprint of the entries, compared as text with the one stored in `outcome`. Changing the
  // gross wage makes the two differ and brings up the warning; typing the old amount back makes
  // them equal again and removes it. Patches overwrite existing properties in place, so the
  // property order, and with it the text, stays stable.
  const key = JSON.stringify(values);
  // Shared by calculating and saving, so a refusal of either marks the fields it concerns and also
  // raises a toast.
  const refused = (error: unknown) => {
    setErrors(typedFieldErrors(error));
    notifyError(error);
  };
  const compute = useMutation({
    // `key` is captured when the request starts. If the user edits the form while waiting, the
    // result arrives with the older key and is shown as outdated at once.
    mutationFn: async (request: NonNullable<ReturnType<typeof wageRequestOf>>) => ({
      key,
      result: await call('argeBordro.ucretTesvik', request),
    }),
    onSuccess: setOutcome,
    onError: refused,
  });
  // `wageRequestOf` writes its complaints into `found` and returns nothing usable when the entries
  // can't be sent. `found` is set even when it is empty, which clears the messages of an earlier
  // attempt.
  const read = () => {
    const found: FieldErrorMap = {};
    const request = wageRequestOf(companyId, values, found);
    setErrors(found);
    return request;
  };
  const calculate = () => {
    const request = read();
    if (request) compute.mutate(request);
  };
  // Works from the current entries and needs no earlier calculation. What is saved may therefore
  // differ from the result on screen if the form was edited since.
  const keep = () => {
    const request = read();
    if (request)
      save.mutate(request, { onSuccess: () => notifySuccess('Hesap kaydedildi.'), onError: refused });
  };
  // `set` merges into the `values` of this render. Fields that change together must go in one
  // patch: a second call in the same render would start from the old values and undo the first.
  const form = { values, errors, set: (patch: Partial<WageForm>) => onChange({ ...values, ...patch }) };
  // The employee label leaves out empty parts before joining, so a person without a display name
  // appears as the bare reference, with no trailing ' · '.
  return (
    <>
      <div className="grid @3xl:grid-cols-[minmax(0,5fr)_minmax(0,7fr)] grid-cols-1 items-start gap-4">
        <form
          noValidate
          onSubmit={(event) => {
            // Stops the browser's own submit, which would reload the page. `noValidate` on the
            // form likewise leaves validation to `read`, so its messages are the ones shown.
            event.preventDefault();
            calculate();
          }}
        >
          <Card className="@container grid-cols-1">
            <div className="grid @2xl:grid-cols-4 grid-cols-2 items-start gap-x-3 gap-y-4">
              <SelectField
                label="Personel"
                required
                emptyLabel="Seçin"
                options={(staff?.people ?? []).map(({ id, personRef, displayName }) => ({
                  value: id,
                  label: [personRef, displayName].filter(Boolean).join(' · '),
                }))}
                {...bind(form, 'personnelId')}
              />
              <SelectField label="Ay" required options={periodOptions()} {...bind(form, 'period')} />
              <MoneyField
                label="Aylık brüt ücret"
                required
                hint="Fazla çalışma hariç."
                {...bind(form, 'gross')}
              />
              <MoneyField
                label="Fazla çalışma ücreti"
                hint="Brüte eklenir; teşvike girmez."
                {...bind(form, 'overtime')}
              />
              <MoneyField
                label="Kapsanan ücret"
                hint="Boşsa süre kayıtlarından bulunur."
                {...bind(form, 'coveredWage')}
              />
              <MoneyField
                label="Kümülatif matrah"
                hint="Önceki ayların gelir vergisi matrahı."
                {...bind(form, 'cumulativeBase')}
              />
              <MoneyField
                label="Devreden ek ödemeler"
                hint="Önceki iki ayda prim tavanını aşan ikramiye."
                {...bind(form, 'carried')}
              />
              <SelectField label="Engellilik" options={DISABILITY_OPTIONS} {...bind(form, 'disability')} />
              <NumberField
                label="Gün sayısı"
                hint="Boşsa işe giriş ve çıkış tarihlerinden bulunur."
                {...bind(form, 'days')}
              />
              <NumberField
                label="Toplam personel sayısı"
                hint="Yalnız destek personelinin kotası için."
                {...bind(form, 'totalPersonnelCount')}
              />
              {(
                [
                  ...Object.entries(PREMIUM_CONDITION_LABELS),
                  ['generalDiscountApplies', '05510 genel indirimi uygulanıyor'],
                ] as [keyof typeof PREMIUM_CONDITION_LABELS | 'generalDiscountApplies', string][]
              ).map(([field, label]) => (
                <SelectField
                  key={field}
                  label={label}
                  emptyLabel="Yanıtlanmadı"
                  options={ANSWERS}
                  {...bind(form, field)}
                />
              ))}
              <EmployeeChecks form={form} />
              <CheckField label="İmalat işi" {...bindCheck(form, 'manufacturing')} />
            </div>
            <CalculatorBar busy={compute.isPending}>
              <ActionButton
                variant="outline"
                permission="create"
                module="tesvik"
                disabled={save.isPending}
                onClick={keep}
              >
                Hesabı kaydet
              </ActionButton>
            </CalculatorBar>
          </Card>
        </form>
        <section
          ref={resultBox}
          tabIndex={-1}
          aria-label="Sonuç"
          aria-live="polite"
          className="grid scroll-mt-4 grid-cols-1 gap-4 outline-none"
        >
          {outcome ? (
            <>
              {outcome.key !== key && (
                <Notice tone="warning">
                  Girdiler değişti; aşağıdaki sonuç önceki girdilere aittir. Yeniden hesaplayın.
                </Notice>
              )}
              <WageResult result={outcome.result} />
            </>
          ) : (
            <EmptyState
              title="Henüz hesap yapılmadı"
              description="Personeli ve brüt ücreti yazıp Hesapla düğmesine basın. Kapsanan pay, personelin süre kayıtlarından okunur."
            />
          )}
        </section>
      </div>
      <SavedRuns companyId={companyId} />
    </>
  );
}
