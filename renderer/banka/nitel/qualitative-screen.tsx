/*
 * Lets the user answer a bank's qualitative questions for one company and one financial period,
 * and shows the score while they are being answered. The page settles the scope, PeriodRating
 * loads the question catalogue and the saved answers, and Questionnaire edits a local copy of
 * them. Nothing is sent until the save button is pressed. The version number ties the steps
 * together: it goes along with the save, restarts the form when a new one is loaded and reveals
 * entries begun on another version.
 */
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextAreaField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import type { QualitativeRating } from '#shared/contracts/kapanis/nitel.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { chosenOption, scoreOf } from '#shared/kapanis/nitel/score.ts';
import { NITEL_DEGERLENDIRME_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { joined } from '../frame/lookups.ts';
import { useBankaScope } from '../frame/scope.ts';

type Period = { companyId: string; periodId: string };

/**
 * A null rating means the period has not been saved yet; the catalogue is needed in either case,
 * since it holds the questions.
 */
interface FormProps {
  period: Period;
  catalogue: OperationOutput<'nitel.sorular'>;
  rating: QualitativeRating | null;
}

/**
 * A missing score is shown as the empty sign, while a score of 0 is still printed as 0, because ??
 * replaces null and undefined alone.
 */
const pointsText = ({ score, maxTotal }: ReturnType<typeof scoreOf>) =>
  `${score ?? EMPTY_VALUE} / ${maxTotal} puan`;

function Questionnaire({ period, catalogue, rating }: FormProps) {
  // A period without a rating starts from version 0, no answers and an empty note, so the code
  // below needs no separate path for the first save.
  const saved = { version: rating?.version ?? 0, answers: rating?.answers ?? {}, note: rating?.note ?? '' };
  // The kept entries are named after the period, so answers typed for one period do not turn up in
  // another. The version is kept among them, which is what makes the later comparison with the
  // saved version possible.
  const [typed, setTyped, { begin }] = useKeptEntries(`banka.nitel.${period.periodId}`, saved, {
    toSave: 'nitel değerlendirme',
  });
  const { answers, note } = typed;
  // After a successful save the entries just sent become the new starting point. On failure they
  // are left as typed and the error is shown.
  const { mutate, isPending } = useApiMutation('nitel.kaydet', {
    onSuccess() {
      begin(typed);
      notifySuccess('Nitel değerlendirme kaydedildi.');
    },
    onError: notifyError,
  });
  // Choosing the blank option removes the answer instead of storing an empty text: with {a: 'x',
  // b: 'y'}, setting b to '' leaves {a: 'x'}. The objects are rebuilt rather than changed in
  // place, so the state update is noticed.
  const answer = (question: string, option: string) =>
    setTyped({
      ...typed,
      answers: Object.fromEntries(
        Object.entries({ ...answers, [question]: option }).filter(([, chosen]) => chosen),
      ),
    });
  // Lists what the saved record says wherever it differs from the form. Equal answers give an
  // empty array, which flatMap drops, and a question unanswered on both sides counts as equal. One
  // answered here but not in the record is listed as 'Cevaplanmadı'.
  const savedOtherwise = catalogue.groups.flatMap(({ questions }) =>
    questions.flatMap((question) =>
      saved.answers[question.code] === answers[question.code]
        ? []
        : `${question.title}: ${chosenOption(question, saved.answers)?.label ?? 'Cevaplanmadı'}`,
    ),
  );
  // Scored from the typed answers, so the heading moves with each choice before saving. The group
  // cards call the same function with their own questions for a partial score.
  const total = scoreOf(answers);
  // The save sends the id and version of the loaded rating, both undefined for the first save. The
  // notice appears when the kept entries carry another version than the record; taking the saved
  // one replaces all entries, including the note.
  return (
    <>
      <Card
        title={pointsText(total)}
        description={joined(
          `${total.answered} / ${total.total} soru cevaplandı`,
          rating ? `Son kayıt: ${formatDateTime(rating.updatedAt)}` : 'Henüz kaydedilmedi',
          rating?.updatedByName,
        )}
        className="sticky top-0 z-10 gap-0"
        actions={
          <ActionButton
            permission="edit"
            module="banka"
            disabled={isPending}
            onClick={() => mutate({ ...period, answers, note, id: rating?.id, version: rating?.version })}
          >
            Kaydet
          </ActionButton>
        }
      >
        {null}
      </Card>
      {typed.version !== saved.version && (
        <NewerVersion
          savedBy={rating?.updatedByName}
          differences={[...savedOtherwise, ...(saved.note === note ? [] : [`Not: ${saved.note || 'boş'}`])]}
          onTake={() => begin(saved)}
        />
      )}
      {catalogue.groups.map(({ code, title, questions }) => (
        <Card key={code} title={title} description={pointsText(scoreOf(answers, questions))}>
          <div className="grid gap-4 md:grid-cols-2">
            {questions.map((question) => (
              <SelectField
                key={question.code}
                label={question.title}
                emptyLabel="Cevaplanmadı"
                value={answers[question.code] ?? ''}
                onChange={(option) => answer(question.code, option)}
                options={question.options.map(({ code: value, label, points }) => ({
                  value,
                  label: `${label} (${points} puan)`,
                }))}
              />
            ))}
          </div>
        </Card>
      ))}
      <TextAreaField
        label="Not"
        value={note}
        onChange={(text) => setTyped({ ...typed, note: text })}
        maxLength={2000}
      />
      <p className="text-muted text-xs">{catalogue.note}</p>
    </>
  );
}

function PeriodRating(period: Period) {
  const catalogue = useApiQuery('nitel.sorular', {});
  const saved = useApiQuery('nitel.getir', period);
  // The first query with an error decides the message, and its own refetch is the one offered for
  // retrying. Errors are tested before data, so the form is not shown while either query reports
  // one.
  const failed = [catalogue, saved].find(({ error }) => error);
  if (failed)
    return <QueryErrorNotice error={failed.error} what="Nitel değerlendirme" onRetry={failed.refetch} />;
  // The reply wraps the rating in an object, which keeps 'not loaded yet' apart from 'loaded, but
  // never saved'; only the former shows the skeleton.
  if (!catalogue.data || !saved.data) return <Skeleton className="h-72" />;
  const { rating } = saved.data;
  // The key restarts the form whenever the period or the saved version changes, for example from
  // 'p7:undefined' to 'p7:1' after a first save. Without it the form's state would carry over to
  // the next record.
  return (
    <Questionnaire
      key={`${period.periodId}:${rating?.version}`}
      period={period}
      catalogue={catalogue.data}
      rating={rating}
    />
  );
}

export function NitelDegerlendirmePage() {
  const { companyId } = useBankaScope();
  const { periodId } = useAppContext();
  // Both parts are needed to ask for a rating; with either missing, the page shows the scope hint
  // and the report button gives its reason for being disabled.
  const period = companyId && periodId ? { companyId, periodId } : null;
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Nitel Değerlendirme"
        description="Bankaların rakamların yanında sorduğu konular; her mali dönem için bir kez cevaplanır."
        actions={
          <RaporAlDugmesi
            code={NITEL_DEGERLENDIRME_REPORT_CODE}
            params={{ sirket: companyId ?? null, donem: periodId }}
            baslik="Nitel Değerlendirme raporu"
            disabledReason={period ? null : 'Rapor için üst çubuktan bir şirket ve dönem seçin.'}
          />
        }
      />
      {period ? (
        <PeriodRating {...period} />
      ) : (
        <ScopeNeeded
          title="Bir şirket ve dönem seçin"
          description="Sorular tek şirketin bir mali dönemi için cevaplanır. Üst çubuktan ikisini de seçin."
        />
      )}
    </div>
  );
}
