/*
 * Form for the summary amounts and the note of one span, entered by hand. What is typed is kept
 * apart from the saved record: texts has just the fields that were touched, and an untouched field
 * shows the record's value. On submit both are merged and sent together. If a newer version was
 * saved meanwhile, the form lists the differences and offers to take that version.
 */
import { type FormEvent, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { convertField, type FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { Notice } from '#kit/fields/notice.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { BookSummaryAmounts, BookView } from '#shared/contracts/analiz/defter.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText, moneyTextToMinor } from '#shared/text/money-input.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { type AmountName, NO_AMOUNTS, sectionsFor } from './summary-fields.ts';

/**
 * A missing key means untouched, while '' means that the user emptied the field. The two must stay
 * distinct: the first falls back to the saved amount, the second doesn't.
 */
type Texts = Partial<Record<AmountName, string>>;

/**
 * Loose equality catches null and undefined but lets 0 through, so a saved zero is shown as an
 * amount and an unknown one as an empty field.
 */
const shown = (minor: number | null | undefined) => (minor == null ? '' : minorToMoneyText(minor));

export function SummaryForm({ view }: { view: BookView }) {
  const { companyId, periodId, span, record, bookType, openingStockOffer: offer } = view;
  const sections = sectionsFor(bookType);
  // Period and span are part of the key, so text typed for one span doesn't turn up in another.
  const entries = `analiz.defter-ozeti.${periodId}.${span}`;
  // Version 0 stands for a summary that hasn't been saved yet.
  const keeping = { version: record?.version ?? 0, toSave: 'defterin dönem özeti' };
  const savedNote = record?.note ?? '';
  const [texts, setTexts, ofTexts] = useKeptEntries<Texts>(`${entries}.tutarlar`, {}, keeping);
  const [note, setNote, ofNote] = useKeptEntries(`${entries}.not`, savedNote, keeping);
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const save = useApiMutation('defter.ozetKaydet', {
    onSuccess() {
      // What was just saved becomes the new starting point of the kept entries.
      ofTexts.begin(texts);
      ofNote.begin(note);
      notifySuccess('Dönem özeti kaydedildi.');
    },
    onError: notifyError,
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // convertField writes its errors into this object, keyed by the field's name. All fields are
    // converted before it is looked at, so the user sees every error at once.
    const found: FieldErrorMap = {};
    const typed: Partial<BookSummaryAmounts> = {};
    for (const { fields } of sections)
      for (const { name } of fields) {
        const text = texts[name];
        // With a saved 500 and no typing, the saved amount goes out again; without a record it is
        // null. Typed text is converted and replaces it.
        typed[name] =
          text === undefined
            ? (record?.[name] ?? null)
            : convertField(found, name, () => moneyTextToMinor(text), null);
      }
    setErrors(found);
    // One bad field stops the whole save. In the payload below the later spread wins: nulls first,
    // then the record, then the form's amounts.
    if (Object.keys(found).length) return;
    // Amounts that this kind of book doesn't show stay as they are.
    save.mutate({ ...NO_AMOUNTS, ...record, companyId, periodId, span, note, source: 'elle', ...typed });
  };
  // One line for each touched amount, and for the note, whose saved value differs from what is in
  // the form. It gives the saved value, or "boş" if there is none. Amounts are compared as text,
  // so another spelling of the same sum counts as a difference.
  const savedOtherwise = [
    ...sections.flatMap(({ fields }) =>
      fields.flatMap(({ name, label }) => {
        const saved = shown(record?.[name]);
        return texts[name] === undefined || texts[name] === saved ? [] : `${label}: ${saved || 'boş'}`;
      }),
    ),
    ...(note === savedNote ? [] : [`Not: ${savedNote || 'boş'}`]),
  ];
  return (
    <form noValidate onSubmit={submit} className="grid gap-4">
      {(ofTexts.overtaken || ofNote.overtaken) && (
        <NewerVersion
          differences={savedOtherwise}
          onTake={() => {
            // With no texts left, all amounts fall back to the record. The note has no such
            // fallback and has to be given the saved text.
            ofTexts.begin({});
            ofNote.begin(savedNote);
          }}
        />
      )}
      {offer && texts.openingStockMinor === undefined && bookType !== 'serbest_meslek' && (
        <Notice>
          <span className="flex flex-wrap items-center justify-between gap-3">
            {`Emtia mevcudu ${offer.from} ${formatMoneyMinor(offer.amountMinor)} olarak kayıtlı.`}
            <Button
              variant="outline"
              size="sm"
              onClick={() => setTexts({ ...texts, openingStockMinor: shown(offer.amountMinor) })}
            >
              Dönem başına yaz
            </Button>
          </span>
        </Notice>
      )}
      {sections.map(({ title, description, fields }) => (
        <Card key={title} title={title} description={description}>
          <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-4">
            {fields.map(({ name, label }) => (
              // Empty is unknown, not zero: no "0,00" stands in for it.
              <TextField
                numeric
                key={name}
                label={label}
                error={errors[name]}
                value={texts[name] ?? shown(record?.[name])}
                onChange={(text) => setTexts({ ...texts, [name]: text })}
              />
            ))}
          </div>
        </Card>
      ))}
      <Card>
        <TextField label="Not" maxLength={500} value={note} onChange={setNote} />
        <div className="flex justify-end">
          <ActionButton type="submit" permission="edit" module="analiz" disabled={save.isPending}>
            Dönem özetini kaydet
          </ActionButton>
        </div>
      </Card>
    </form>
  );
}
