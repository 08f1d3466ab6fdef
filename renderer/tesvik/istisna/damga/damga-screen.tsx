/*
 * Evaluates the stamp duty and fee of one paper for a company, and saves, lists and reopens such
 * evaluations. The form is kept per record and turned into a request by requestOf, both for
 * calculating and for saving. A calculated result is stored with a fingerprint of the form it was
 * made from and is shown only while the form still matches. Opening a saved record restores its
 * stored result in the same way. Saving ends by returning to a new paper.
 */
import { useMutation } from '@tanstack/react-query';
import { useState } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { CalculatorBar } from '#kit/form/calculator-bar.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { useErrorsInView, useResultInView } from '#kit/page/use-result-in-view.ts';
import { Button } from '#kit/primitives/button.tsx';
import { call } from '#renderer/app/api/call.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import type { DamgaItem } from '#shared/contracts/tesvik/istisna/damga.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import type { DamgaInputDto } from '#shared/tesvik/istisna/damga/input.ts';
import type { DamgaResultDto } from '#shared/tesvik/istisna/damga/result.ts';
import { ScopeNeeded } from '../../../app/context/scope-needed.tsx';
import { typedFieldErrors } from '../../kit/convert.ts';
import { useTesvikScope } from '../../kit/scope.ts';
import { IstisnaHeader } from '../frame.tsx';
import { type DamgaForm, emptyForm, type FormErrors, formOf, requestOf } from './form.ts';
import { PaperForm } from './paper-form.tsx';
import { DamgaRecords } from './records.tsx';
import { DamgaSonuc } from './result.tsx';

const TABS = [
  { value: 'degerlendirme', label: 'Değerlendirme' },
  { value: 'kayitlar', label: 'Kayıtlar' },
] as const;

/**
 * Without a company there is nothing to evaluate against, so the scope message is shown instead.
 * The key remounts Papers when the company changes, so errors and results held in component state
 * do not carry over.
 */
export function DamgaHarcPage() {
  const { companyId, companyReason } = useTesvikScope();
  return (
    <div data-istisna-sayfa="damga" className="grid grid-cols-1 gap-4">
      <IstisnaHeader
        family="damga"
        title="Damga ve Harç"
        description="Bir kâğıdın damga vergisi, Ar-Ge ve teknokent istisnası ve harcı. Doğrulanmayan istisna uygulanmaz; vergi tam hesaplanır."
        companyId={companyId}
      />
      {companyId ? (
        <Papers key={companyId} companyId={companyId} />
      ) : (
        <ScopeNeeded description={companyReason} />
      )}
    </div>
  );
}

/** What says nothing of the duty leaves the result standing. */
const BESIDE: readonly (keyof DamgaForm)[] = [
  'title',
  'partyName',
  'partyDomestic',
  'projectId',
  'evidenceRef',
  'feeNote',
  'note',
];

/** What a result rests on. */
const judgedOf = (form: DamgaForm): string =>
  JSON.stringify(Object.entries(form).filter(([key]) => !BESIDE.some((beside) => beside === key)));

function Papers({ companyId }: { companyId: string }) {
  const [filters, setFilters] = useUrlFilters();
  // The saved record being corrected, or null for a new paper. Its id selects the form entry
  // below, with an empty id for the new paper.
  const [opened, setOpened, { begin: beginOpened }] = useKeptEntries<DamgaItem | null>(
    'tesvik.damga-kaydi',
    null,
  );
  // A paper that was begun stays while a saved one is corrected.
  const [form, setForm, { begin: beginForm }] = useKeptEntries(`tesvik.damga.${opened?.id ?? ''}`, () =>
    opened ? formOf(opened) : emptyForm(localDateIso(new Date())),
  );
  const [errors, setErrors] = useState<FormErrors>({});
  // judged is the fingerprint of the form that the result belongs to.
  const [outcome, setOutcome] = useState<{ judged: string; result: DamgaResultDto } | null>(null);
  // Derived on each render, so no handler has to clear an outdated result. Editing the note keeps
  // it on screen; changing a field outside BESIDE hides it, and restoring the old value brings it
  // back.
  const result = outcome?.judged === judgedOf(form) ? outcome.result : null;
  const { data: context } = useApiQuery('istisna.baglam', { companyId });
  const save = useApiMutation('istisna.damgaKaydet');
  // Shared by calculating and saving. It marks the fields named in the error and raises a toast,
  // and leaves the form as typed so the user can correct it and try again.
  const refused = (error: unknown) => {
    setErrors(typedFieldErrors(error));
    notifyError(error);
  };
  const evaluate = useMutation({
    mutationFn: (input: DamgaInputDto) => call('istisna.damgaDegerlendir', { companyId, input }),
    onError: refused,
  });

  // Follows the answer of a calculation, not the displayed result, which may also be a stored
  // snapshot.
  const resultBox = useResultInView<HTMLElement>(evaluate.data);
  useErrorsInView(errors);

  // Switches between correcting a record and a new paper. It does not touch the form itself:
  // changing opened changes the form's key, which brings back the matching entry.
  const begin = (item: DamgaItem | null) => {
    if (item) setOpened(item);
    else beginOpened(null);
    setErrors({});
    // A stored snapshot is shown without recalculating. It is tied to the form as saved, so if
    // kept edits of this record already differ in a judged field, it stays hidden.
    setOutcome(item?.snapshot ? { judged: judgedOf(formOf(item)), result: item.snapshot } : null);
  };
  const calculate = () => {
    const request = requestOf(form);
    setErrors(request.errors);
    // Taken before the request leaves. If the form is edited while the answer is on its way, the
    // result belongs to the form that was sent and does not appear beside different values.
    const judged = judgedOf(form);
    if (request.input)
      evaluate.mutate(request.input, { onSuccess: (found) => setOutcome({ judged, result: found }) });
  };
  // Validates again instead of relying on an earlier calculation, so a paper can be saved without
  // pressing calculate first. The displayed result is not part of the payload; the input is.
  const submit = async () => {
    const { input, errors: wrong } = requestOf(form);
    // Checked only on saving, because a calculation works without a title. Spaces at the ends do
    // not count: ' ab ' has length 2 and is refused.
    if (form.title.trim().length < 3) wrong.title = 'Belge adı en az 3 karakter olmalıdır.';
    setErrors(wrong);
    // Both tests are needed: a short title leaves a valid input in place, so the input alone would
    // let it through.
    if (!input || Object.keys(wrong).length) return;
    // edited is set when the form corrects an existing record. Its fields are spread into the
    // payload, a reason is added, and the save button asks for 'edit' permission instead of
    // 'create'.
    const { title, projectId, partyName, partyDomestic, evidenceRef, feeNote, note, edited } = form;
    try {
      await save.mutateAsync({
        companyId,
        ...edited,
        input,
        title,
        projectId: projectId || null,
        partyName,
        partyDomestic,
        evidenceRef,
        feeNote,
        note,
        ...(edited && { reason: 'Damga vergisi değerlendirmesi güncellendi.' }),
      });
      notifySuccess(
        'Damga vergisi / harç değerlendirmesi kaydedildi. Beyanname veya tahakkuk oluşturulmadı.',
      );
      // Not kept, so that the next paper begins with its own day.
      beginForm(emptyForm(localDateIso(new Date())));
      // Leaves correction mode and clears errors and the result, so the saved paper's result does
      // not stand beside the next one.
      begin(null);
    } catch (error) {
      refused(error);
    }
  };

  const projects = (context?.projects ?? []).map(({ id, code, title }) => ({
    value: id,
    label: `${code} · ${title}`,
  }));
  // True when the record has no project or its project is among the options. Otherwise the project
  // is appended below with its stored label, so the select can still show the record's own value.
  const known = !opened?.projectId || projects.some(({ value }) => value === opened.projectId);
  // Any value other than 'kayitlar', including none, opens the evaluation tab.
  const tab = filters.sekme === 'kayitlar' ? 'kayitlar' : 'degerlendirme';
  return (
    <TabBar tabs={TABS} value={tab} onChange={(sekme) => setFilters({ ...filters, sekme })}>
      {tab === 'kayitlar' ? (
        <DamgaRecords
          companyId={companyId}
          archived={filters.arsiv === true}
          onArchivedChange={(arsiv) => setFilters({ ...filters, arsiv })}
          onOpen={(item) => {
            begin(item);
            // Empty filters drop 'sekme', which returns to the evaluation tab where the opened
            // record's form is; the archive filter is dropped with it.
            setFilters({});
          }}
        />
      ) : (
        <div className="grid grid-cols-1 gap-4">
          {opened && (
            <Notice>
              "{opened.title}" kaydını düzeltiyorsunuz; kaydedince vergi yeniden hesaplanır.{' '}
              <Button variant="link" size="sm" onClick={() => begin(null)}>
                Yeni kâğıda başla
              </Button>
            </Notice>
          )}
          <PaperForm
            form={form}
            errors={errors}
            projects={
              known || !opened?.projectId
                ? projects
                : [...projects, { value: opened.projectId, label: `${opened.projectLabel} (arşivde)` }]
            }
            onChange={setForm}
          />
          <CalculatorBar
            apart
            label={evaluate.isPending ? 'Hesaplanıyor…' : 'Hesapla'}
            busy={evaluate.isPending}
            onCalculate={calculate}
          >
            <ActionButton
              variant="outline"
              permission={form.edited ? 'edit' : 'create'}
              module="tesvik"
              disabled={save.isPending}
              onClick={submit}
            >
              {save.isPending ? 'Kaydediliyor…' : 'Kaydet'}
            </ActionButton>
          </CalculatorBar>
          {result && (
            <section ref={resultBox} tabIndex={-1} aria-label="Sonuç" className="scroll-mt-4 outline-none">
              <DamgaSonuc result={result} />
            </section>
          )}
        </div>
      )}
    </TabBar>
  );
}
