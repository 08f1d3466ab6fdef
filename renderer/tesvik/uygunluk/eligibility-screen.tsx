/*
 * Runs the eligibility wizard: it collects answers, sends them for evaluation and shows the
 * result, either step by step or all on one page. The page holds the last result because the
 * report button in its header needs it too; the content below holds the answers, errors, step and
 * mode. A run reads the typed values into an input, and just a readable input is sent. The result
 * comes back with the input and a snapshot of the values it was run on, and comparing that
 * snapshot with the current values tells whether it is out of date.
 */
import { useMutation } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { CompassIcon } from 'lucide-react';
import { type ReactNode, type Ref, useRef, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { Notice } from '#kit/form/notice.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { WizardFooter } from '#kit/steps/wizard-footer.tsx';
import { WizardModeBar } from '#kit/wizard/wizard-mode-bar.tsx';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import type { TesvikEligibility, TesvikReference } from '#shared/contracts/tesvik/uygunluk/eligibility.ts';
import { COMPANY_PARAM } from '#shared/rapor/params.ts';
import { eligibilityReportParams } from '#shared/tesvik/veri/eligibility-report.ts';
import { TESVIK_ELIGIBILITY_REPORT_CODE } from '#shared/tesvik/veri/report-code.ts';
import type { EligibilityInput } from '#shared/tesvik/yatirim/uygunluk/input.ts';
import { call } from '../../app/api/call.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { StepBar } from '../kit/step-bar.tsx';
import { handAnswersOn } from '../yasam/degerlendirme/handed-answers.ts';
import { EligibilityResultView } from './result-view.tsx';
import { ComparisonStep, DeclarationStep, InvestmentStep, PlaceStep, type StepProps } from './steps.tsx';
import { type EligibilityValues, EMPTY_VALUES, readEligibility, refreshErrors } from './values.ts';

/**
 * The position in this list is the step number, and one-page mode renders the sections in the same
 * order. The result isn't an entry; it takes the number after the last one.
 */
const STEPS = [
  {
    title: '1. Yer ve bölge',
    short: 'Yer',
    description: 'Bölge, ilden EK-2 tablosuyla otomatik gelir.',
    Content: PlaceStep,
  },
  {
    title: '2. Yatırım ve konu',
    short: 'Yatırım',
    description: 'Tutar, NACE ve konu bilgileri.',
    Content: InvestmentStep,
  },
  {
    title: '3. Beyanlar',
    short: 'Beyanlar',
    description: 'Kullanıcı beyanları ve vergi indirimi engelleri.',
    Content: DeclarationStep,
  },
  {
    title: '4. Karşılaştırma (isteğe bağlı)',
    short: 'Karşılaştırma',
    description: 'Bugünkü değer karşılaştırması.',
    Content: ComparisonStep,
  },
] as const;
/**
 * This index and the next point into STEPS and must be changed by hand when steps are added or
 * moved.
 */
const INVESTMENT_STEP = 1;
const COMPARISON_STEP = 3;
/**
 * With four entries this is 4, which matches no section, so the step view shows just the result
 * there.
 */
const RESULT_STEP = STEPS.length;

/**
 * One finished run. Input and result belong together: the report and the handed-on answers use the
 * input of the result on screen.
 */
interface Shown {
  result: TesvikEligibility;
  input: EligibilityInput;
  /** All values at the time of the run. */
  key: string;
}

export function UygunlukPage() {
  const reference = useApiQuery('tesvik.reference', {});
  const { reasonFor } = usePermission();
  const { company } = useAppContext();
  // Held above the content so that the report button can read it. The report gets the input of the
  // last successful run, not what has been typed since, and stays disabled until there is one.
  const [shown, setShown] = useState<Shown | null>(null);
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Uygunluk Sihirbazı"
        description="Planladığınız yatırımı beş teşvik programıyla karşılaştırır; hiçbir kayıt oluşturmaz."
        actions={
          <RaporAlDugmesi
            code={TESVIK_ELIGIBILITY_REPORT_CODE}
            baslik="Teşvik uygunluk ön değerlendirmesi"
            params={{
              ...eligibilityReportParams(shown?.input ?? {}),
              [COMPANY_PARAM.key]: company?.id ?? null,
            }}
            disabledReason={
              reasonFor('export', 'tesvik') ?? (shown ? null : 'Önce uygun programları belirleyin.')
            }
          />
        }
      />
      {reference.data ? (
        <EligibilityContent reference={reference.data} shown={shown} onShown={setShown} />
      ) : reference.error ? (
        <QueryErrorNotice
          error={reference.error}
          what="Teşvik listeleri"
          onRetry={() => void reference.refetch()}
        />
      ) : (
        <Skeleton className="h-64" />
      )}
    </div>
  );
}

interface Props {
  reference: TesvikReference;
  shown: Shown | null;
  /**
   * Called after a successful run; a failed run leaves the earlier result in place.
   */
  onShown(shown: Shown): void;
}

/** What is typed, and the run over it. */
function EligibilityContent({ reference, shown, onShown }: Props) {
  const [values, setValues] = useKeptEntries<EligibilityValues>('tesvik.uygunluk', EMPTY_VALUES);
  const [errors, setErrors] = useState<FieldErrorMap>({});
  const [step, setStep] = useState(0);
  const [quick, setQuick] = useState(false);
  const outcome = useRef<HTMLDivElement>(null);
  // The input and key travel as the mutation's variables and come back in onSuccess as asked.
  // Reading the current key there instead would mark a result as fresh even if the user had edited
  // an answer while the request was running.
  const evaluate = useMutation({
    mutationFn: ({ input }: Omit<Shown, 'result'>) => call('tesvik.eligibility', input),
    onSuccess: (result, asked) => {
      onShown({ ...asked, result });
      // Also set in one-page mode, so switching back to steps after a run lands on the result.
      setStep(RESULT_STEP);
    },
    onError: notifyError,
  });

  // A text snapshot makes the comparison one of content, not of object identity. Changing an
  // answer and then typing the old one back makes the result current again.
  const key = JSON.stringify(values);
  // Errors are refreshed from next, because values still holds the old answers until the following
  // render.
  const set = (change: Partial<EligibilityValues>) => {
    const next = { ...values, ...change };
    setValues(next);
    setErrors(refreshErrors(errors, next));
  };
  // Errors are stored before anything else, so a run that can't start still marks its fields, and
  // a good one clears the marks of an earlier attempt.
  const run = () => {
    const { errors: found, input } = readEligibility(values);
    setErrors(found);
    // The key is the one from this render, matching the values just read. Without an input in step
    // mode, the user is taken to step 1 if investment has an error and otherwise to step 3.
    // One-page mode has no step to go to.
    if (input) evaluate.mutate({ input, key });
    else if (!quick) setStep(found.investment ? INVESTMENT_STEP : COMPARISON_STEP);
    // Moves focus at once, without waiting for the answer: the area then shows the placeholder of
    // the running request or the count of faulty fields. Its container exists just in one-page
    // mode, hence the optional call.
    if (quick) outcome.current?.focus();
  };

  return (
    <EligibilityBody
      fields={{ values, errors, set, reference }}
      {...{ step, setStep, quick, setQuick, run, outcome }}
      running={evaluate.isPending}
      result={
        <ResultArea
          busy={evaluate.isPending}
          shown={shown}
          stale={shown !== null && shown.key !== key}
          reference={reference}
        />
      }
    />
  );
}

interface BodyProps {
  fields: StepProps;
  step: number;
  setStep(step: number): void;
  /** All on one page. */
  quick: boolean;
  setQuick(quick: boolean): void;
  run(): void;
  running: boolean;
  result: ReactNode;
  /** Where a run on one page leads. */
  outcome: Ref<HTMLDivElement>;
}

/** The same sections one after the other, or all on one page. */
function EligibilityBody({
  fields,
  step,
  setStep,
  quick,
  setQuick,
  run,
  running,
  result,
  outcome,
}: BodyProps) {
  // Counts fields with an error, for the notice in one-page mode. In step mode the jump made by
  // run takes its place.
  const faults = Object.keys(fields.errors).length;
  // In step mode the button reads İleri on steps 0 to 2 and starts a run on step 3. It still does
  // so on the result step, where the answers can be evaluated again without going back. Geri is
  // absent on step 0.
  return (
    <>
      <WizardModeBar
        quick={quick}
        quickHint="Bütün bilgiler tek sayfada. Doldurup en alttan programları belirleyin."
        onQuickChange={setQuick}
        stepper={
          <StepBar steps={[...STEPS.map(({ short }) => short), 'Sonuç']} current={step} onSelect={setStep} />
        }
      />
      {STEPS.map(
        ({ title, description, Content }, index) =>
          (quick || index === step) && (
            <Card key={title} title={title} description={description}>
              <Content {...fields} />
            </Card>
          ),
      )}
      {quick ? (
        <div ref={outcome} tabIndex={-1} className="grid scroll-mt-4 grid-cols-1 gap-4 outline-none">
          {faults > 0 && (
            <Notice tone="danger">
              Değerlendirme yapılmadı: {faults} alanda hata var. İşaretli alanları düzeltin.
            </Notice>
          )}
          <Card
            title="Sonuç"
            description="Değerlendirme beş programı gerekçeleriyle sınar; hiçbir kayıt oluşturmaz."
          >
            {result}
          </Card>
        </div>
      ) : (
        step === RESULT_STEP && result
      )}
      <WizardFooter>
        {!quick && step > 0 && (
          <Button variant="outline" onClick={() => setStep(step - 1)}>
            Geri
          </Button>
        )}
        {quick || step >= COMPARISON_STEP ? (
          <Button disabled={running} onClick={run}>
            {running ? 'Değerlendiriliyor…' : 'Uygun programları belirle'}
          </Button>
        ) : (
          <Button onClick={() => setStep(step + 1)}>İleri</Button>
        )}
      </WizardFooter>
    </>
  );
}

/** Leads to an assessment that is saved, and doesn't ask again what was answered here. */
function HandOn({ input }: Pick<Shown, 'input'>) {
  // Supplies the reason that disables the button; the create permission is passed separately.
  const { companyReason } = useTesvikScope();
  const navigate = useNavigate();
  return (
    <ActionButton
      className="justify-self-start"
      variant="outline"
      permission="create"
      module="tesvik"
      disabledReason={companyReason}
      onClick={() => {
        // Must come before the navigation, so that the answers are already there when the
        // assessment tab opens.
        handAnswersOn(input);
        void navigate({ to: '/tesvik/yasam-dongusu', search: { sekme: 'degerlendirme' } });
      }}
    >
      Bu yanıtlarla değerlendirme kaydet
    </ActionButton>
  );
}

interface ResultProps {
  busy: boolean;
  shown: Shown | null;
  stale: boolean;
  reference: TesvikReference;
}

function ResultArea({ busy, shown, stale, reference }: ResultProps) {
  // Checked first, so a repeated run hides the previous result instead of showing it as if it were
  // the new one.
  if (busy) return <Skeleton className="h-64" />;
  if (!shown)
    return (
      <EmptyState
        icon={CompassIcon}
        title="Henüz değerlendirme yapılmadı"
        description="Yatırım bilgilerini girip Uygun programları belirle düğmesine basın."
      />
    );
  // An outdated result stays readable under a warning, but the button for saving an assessment
  // disappears. That way the answers handed on are the same ones that produced the result in view.
  return (
    <>
      {stale && (
        <Notice tone="warning">
          Girdiler değişti; aşağıdaki sonuç önceki girdilere aittir. Güncel sonuç için yeniden değerlendirin.
        </Notice>
      )}
      {!stale && <HandOn input={shown.input} />}
      <EligibilityResultView result={shown.result} reference={reference} />
    </>
  );
}
