/*
 * Draws the stamp duty form as a controlled component: it keeps no state, reads its values from
 * the form it is given and hands a complete new form to onChange. Text fields share one helper
 * that ties label, value, error and setter to a key, while choices from a closed list check the
 * picked value first. The kind of paper and the currency decide which price and rate fields
 * appear, and the basis decides which conditions are asked. Amount and rate texts stay in the form
 * while hidden, and requestOf passes over them.
 */
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField, TextAreaField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { DateField, MoneyField } from '#kit/fields/typed-fields.tsx';
import { NAMED_CURRENCIES } from '#kit/form/currency-options.ts';
import { chosenOf, labelOptions } from '#kit/form/label-options.ts';
import type { Option } from '#kit/form/option-select.tsx';
import { ANSWER_LABELS, ANSWERS } from '#shared/tesvik/istisna/catalogue.ts';
import { DAMGA_BASIS_DEFS, DAMGA_PAPER_OF, isMaktu } from '#shared/tesvik/istisna/damga/bases.ts';
import {
  DAMGA_DOC_KINDS,
  DAMGA_DOC_LABELS,
  DAMGA_EXEMPTION_BASES,
} from '#shared/tesvik/veri/stamp-duty-kinds.ts';
import type { DamgaForm, FormErrors } from './form.ts';

interface Props {
  form: DamgaForm;
  /**
   * Uses the names of the form's fields as keys. requestOf can fill date, amount, fee, fxRate and
   * copies.
   */
  errors: FormErrors;
  projects: readonly Option[];
  /**
   * Receives the whole next form, not just the change, so the owner replaces its state with it.
   */
  onChange(form: DamgaForm): void;
}

/**
 * Keys whose values are strings, which leaves out edited, partyDomestic and answers. docKind,
 * basis and evidence satisfy the type too, but they are set through chosenOf, because a select
 * hands back a plain string that has to be brought back to their unions.
 */
type TextKey = { [Key in keyof DamgaForm]: DamgaForm[Key] extends string ? Key : never }[keyof DamgaForm];

const answerOptions = labelOptions(ANSWER_LABELS);

/** One paper: what it is, which exemption is claimed for it, and its fee. */
export function PaperForm({ form, errors, projects, onChange }: Props) {
  // Merges into the form of the current render. Two calls within one event would both start from
  // that same form, and the later one would undo the earlier, so fields that change together
  // belong in one call.
  const set = (change: Partial<DamgaForm>) => onChange({ ...form, ...change });
  const field = (key: TextKey, label: string) => ({
    label,
    value: form[key],
    error: errors[key],
    onChange: (value: string) => set({ [key]: value }),
  });
  // Hiding the price doesn't clear it: whoever switches to a paper of fixed duty and back finds
  // the typed amount again.
  const fixed = isMaktu(form.docKind);
  // The same condition as in requestOf. The two have to agree, or an error about the rate could
  // belong to a field that isn't on the screen.
  const foreign = form.currency !== 'TRY' && !fixed;
  const basis = DAMGA_BASIS_DEFS[form.basis];
  // Offers the bases that fit the kind of paper, plus the one already chosen. Changing docKind
  // leaves the basis as it is, so without the first test the select could hold a value that has no
  // option.
  const bases = DAMGA_EXEMPTION_BASES.filter(
    (code) => code === form.basis || DAMGA_BASIS_DEFS[code].docs.includes(form.docKind),
  );
  // A new basis clears the answers in the same change, so that an answer given for one basis can't
  // count for another that uses the same key. When chosenOf finds no match, the kind of paper and
  // the basis keep their former value, while an answer and the evidence fall back to 'bilinmiyor'.
  return (
    <>
      <Card title="Kâğıt">
        <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-3">
          <SelectField
            label="Belge türü"
            value={form.docKind}
            options={labelOptions(DAMGA_DOC_LABELS)}
            onChange={(value) => set({ docKind: chosenOf(DAMGA_DOC_KINDS, value) ?? form.docKind })}
            hint={DAMGA_PAPER_OF[form.docKind].note}
          />
          <TextField {...field('title', 'Belge adı')} required maxLength={200} />
          <DateField {...field('date', 'Belge tarihi')} required />
          {!fixed && (
            <>
              <MoneyField {...field('amount', 'Kâğıttaki bedel')} required />
              <SelectField {...field('currency', 'Para birimi')} options={NAMED_CURRENCIES} />
            </>
          )}
          <TextField {...field('copies', 'Nüsha sayısı')} numeric />
          {foreign && (
            <>
              <TextField {...field('fxRate', 'TL kuru')} numeric required placeholder="0,0000" />
              <TextField
                {...field('fxSource', 'Kurun kaynağı')}
                placeholder="TCMB döviz satış"
                maxLength={200}
              />
              <DateField {...field('fxDate', 'Kur tarihi')} />
            </>
          )}
          <TextField {...field('partyName', 'Karşı taraf')} maxLength={200} />
          <SelectField
            {...field('projectId', 'Destek projesi')}
            emptyLabel="Bağlı değil"
            options={projects}
          />
          <CheckField
            className="sm:mt-7"
            label="Karşı taraf Türkiye'de yerleşik"
            checked={form.partyDomestic}
            onChange={(partyDomestic) => set({ partyDomestic })}
          />
        </div>
      </Card>
      <Card title="İstisna" description="Koşulları ve kanıtı belgesine bakarak yanıtlayın.">
        <div className="grid gap-4 sm:grid-cols-2">
          <SelectField
            className="sm:col-span-2"
            label="Dayanak"
            value={form.basis}
            options={bases.map((code) => ({ value: code, label: DAMGA_BASIS_DEFS[code].label }))}
            onChange={(value) =>
              set({ basis: chosenOf(DAMGA_EXEMPTION_BASES, value) ?? form.basis, answers: {} })
            }
          />
          {form.basis !== 'yok' && (
            <>
              <Notice className="sm:col-span-2">{basis.text}</Notice>
              {form.basis === 'diger' && (
                <TextField
                  {...field('otherNote', 'Kanun ve madde')}
                  className="sm:col-span-2"
                  required
                  maxLength={500}
                />
              )}
              {basis.conditions.map(({ key, label }) => (
                <SelectField
                  key={key}
                  label={label}
                  value={form.answers[key] ?? 'bilinmiyor'}
                  options={answerOptions}
                  onChange={(value) =>
                    set({ answers: { ...form.answers, [key]: chosenOf(ANSWERS, value) ?? 'bilinmiyor' } })
                  }
                />
              ))}
              <SelectField
                label="İstisnanın kanıtı elde mi?"
                value={form.evidence}
                options={answerOptions}
                onChange={(value) => set({ evidence: chosenOf(ANSWERS, value) ?? 'bilinmiyor' })}
              />
              <TextField {...field('evidenceRef', 'Kanıtın saklandığı yer')} maxLength={300} />
            </>
          )}
        </div>
      </Card>
      <Card title="Harç ve notlar">
        <div className="grid gap-4 sm:grid-cols-2">
          <MoneyField {...field('fee', 'Harç tutarı')} hint="Harç damga vergisinden ayrı değerlendirilir." />
          <TextField {...field('feeNote', 'Harç notu')} maxLength={500} />
          <TextAreaField {...field('note', 'Not')} className="sm:col-span-2" rows={2} maxLength={1000} />
        </div>
      </Card>
    </>
  );
}
