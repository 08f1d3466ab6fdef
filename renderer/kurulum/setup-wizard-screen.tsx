/*
 * Runs the setup wizard, from loading the saved record to leaving for another screen. The page
 * checks the right to use it, the next component looks up the saved sources, and only then is the
 * wizard itself mounted, since its state takes its starting values once. From there each move is
 * first saved on the server and then shown. Company, period and origins are held here, while the
 * connection to an accounting program lives in useProgramSteps, which supplies contents, reasons
 * and summary lines for its steps.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { type ReactNode, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CoachPanel } from '#kit/help/coach-panel.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { Stepper } from '#kit/steps/stepper.tsx';
import { WizardFooter } from '#kit/steps/wizard-footer.tsx';
import type { SetupWizardState } from '#shared/contracts/sirket/kurulum.ts';
import { type SetupStep, STEP } from '#shared/sirket/setup/wizard.ts';
import { useApiMutation, useApiQuery } from '../app/api/hooks.ts';
import { useAppContext } from '../app/context/app-context.ts';
import { type Connection, NO_CONNECTION } from '../veri/kaynaklar/sunucu/connection.ts';
import { CompanyStep } from './company-step.tsx';
import { FinishStep } from './finish-step.tsx';
import { OriginStep } from './origin-step.tsx';
import { savedConnection, useProgramSteps } from './program-steps.tsx';
import {
  EMPTY_WIZARD,
  isProgramStep,
  nextReason,
  resume,
  sqlProgramOf,
  stepAfter,
  stepBefore,
  stepsOf,
  summaryOf,
} from './progress.ts';

/**
 * Several steps may share a phase; the stepper shows phases, while the coach panel counts the
 * single steps.
 */
interface StepTexts {
  phase: string;
  title: string;
  coach: string;
}

const STEP_TEXTS: Readonly<Record<SetupStep, StepTexts>> = {
  [STEP.welcome]: {
    phase: 'Başlangıç',
    title: 'Zevra ne yapar?',
    coach: 'Her adımdan sonra kaldığınız yer saklanır; sihirbazı kapatıp sonra sürdürebilirsiniz.',
  },
  [STEP.company]: {
    phase: 'Şirket',
    title: 'Şirket ve dönem',
    coach: 'Yükleyeceğiniz veriler bu şirkete ve döneme yazılır. Olanlardan seçin ya da yenisini ekleyin.',
  },
  [STEP.origins]: {
    phase: 'Kaynak',
    title: 'Veriler nereden gelecek?',
    coach: 'Birden çok kaynak seçebilirsiniz. Bitişte her kaynağın ekranına giden düğme görünür.',
  },
  [STEP.program]: {
    phase: 'Program',
    title: 'Programı bul',
    coach:
      'Program bu bilgisayardaysa örneğini seçin. Bu bilgisayar terminalse “Başka bilgisayarda” ile ana makineyi gösterin.',
  },
  [STEP.firms]: {
    phase: 'Program',
    title: 'Firmalar ve yıllar',
    coach:
      'Her firma-yıl ayrı bir veri kaynağı olur. Şimdi seçmediklerinizi sonra üst çubuktaki şirket listesinden ekleyebilirsiniz.',
  },
  [STEP.reader]: {
    phase: 'Program',
    title: 'Okuyucu kullanıcı',
    coach:
      'Zevra, programın verisine yalnız okuma izni olan ayrı bir kullanıcıyla bağlanır. Yönetici parolanız saklanmaz.',
  },
  [STEP.network]: {
    phase: 'Program',
    title: 'Bağlantı testi',
    coach: 'Her kaynak denenir. Yazma yetkisi görülen bağlantı kullanılmaz.',
  },
  [STEP.trialBalance]: {
    phase: 'Mizan',
    title: 'İlk mizan',
    coach:
      'Önce önizleyin, isterseniz programdan aldığınız Excel mizanıyla doğrulayın; sonra mizanı alıp analiz edin.',
  },
  [STEP.finish]: {
    phase: 'Bitiş',
    title: 'Hazırsınız',
    coach:
      'Seçtiğiniz kaynağın ekranını açıp verinizi getirin. Sihirbazı istediğiniz zaman yeniden açabilirsiniz.',
  },
};

/**
 * The firms step has its own label because going on from there also creates the sources. Steps
 * without an entry show "İleri".
 */
const FORWARD_LABELS: Partial<Record<SetupStep, string>> = {
  [STEP.welcome]: 'Başlayalım',
  [STEP.firms]: 'Seçimi uygula ve devam et',
};

/** Leads from an empty installation to a company whose data flows in. */
export function KurulumSihirbaziPage() {
  // The record isn't fetched again merely because of its age. A new reading after a save reaches
  // the wizard as a prop and doesn't reset the step it is on.
  const saved = useApiQuery('kaynak.kurulum', {}, { staleTime: Number.POSITIVE_INFINITY });
  // Every step saves how far the wizard is.
  const closed = usePermission().reasonFor('create', 'yonetim');
  return (
    <div className="grid gap-6">
      <PageHeader
        title="Kurulum Sihirbazı"
        description="Şirketinizi ve döneminizi seçin, verilerinizin nereden geleceğini belirleyin."
      />
      <QueryErrorNotice error={saved.error} what="Kurulum sihirbazı" onRetry={saved.refetch} />
      {closed ? (
        <EmptyState title="Kurulum sihirbazını kullanma yetkiniz yok" description={closed} />
      ) : (
        saved.data && <ResumedWizard saved={saved.data} />
      )}
    </div>
  );
}

/** Looks for the saved sources once for each opening; without them the wizard goes on at the server. */
function ResumedWizard({ saved }: { saved: SetupWizardState }) {
  const { companies } = useAppContext();
  // 'static' keeps the result from being fetched again while the wizard is open, even when queries
  // are invalidated. With gcTime 0 it is dropped on leaving, so the next opening searches anew.
  const { data: connection } = useQuery({
    queryKey: ['setup-wizard-connection'],
    // Searches the closed companies too. A failure becomes NO_CONNECTION, as the wizard below is
    // rendered only once there is a result.
    queryFn: () =>
      savedConnection(
        saved,
        companies.map(({ id }) => id),
      ).catch(() => NO_CONNECTION),
    staleTime: 'static',
    gcTime: 0,
  });
  return connection && <Wizard saved={saved} connection={connection} />;
}

function Wizard({ saved, connection }: { saved: SetupWizardState; connection: Connection }) {
  const { companies, companyId, periodId, setCompanyId, setPeriodId } = useAppContext();
  /** No data comes into a closed company, nor into a closed period. */
  const open = companies.filter(({ status }) => status === 'aktif');
  const navigate = useNavigate();
  // Computed once, on mounting. If the saved company is no longer active, the wizard goes back to
  // the company step; if a program's sources are gone, to the program step. When there is nothing
  // to resume, it begins with the company and period the app is currently set to.
  const [data, setData] = useState(
    () =>
      resume(
        saved,
        connection.sources.length > 0,
        open.some(({ id }) => id === saved.companyId),
      ) ?? { ...EMPTY_WIZARD, companyId, periodId },
  );
  const save = useApiMutation('kaynak.kurulumKaydet');
  // Undefined if the chosen id isn't among the active companies. The periods are then not queried,
  // and the forward button asks for a company.
  const company = open.find(({ id }) => id === data.companyId);
  const periods = useApiQuery(
    'periods.list',
    { companyId: company?.id ?? '' },
    { enabled: Boolean(company) },
  );
  // Empty while the periods load, so a saved period counts as not chosen until the list has
  // arrived, and the company step can't be left before that.
  const openPeriods = periods.data?.filter(({ status }) => status === 'acik') ?? [];
  const period = openPeriods.find(({ id }) => id === data.periodId);
  const { step, origins } = data;
  /** What is still there of the choice. */
  const found = { ...data, companyId: company?.id ?? null, periodId: period?.id ?? null };
  const program = useProgramSteps(sqlProgramOf(origins), company?.id ?? null, connection);
  const summary = [...summaryOf(company, period, origins), ...program.summary];
  const steps = stepsOf(origins);
  // The Set drops repeated phases and keeps their order. With a program, nine steps give six
  // phases, since four of them share "Program"; without one there are four steps and four phases.
  const phases = [...new Set(steps.map((known) => STEP_TEXTS[known].phase))];
  const busy = save.isPending || program.busy;
  const { phase, title, coach } = STEP_TEXTS[step];

  /** Goes to the step once it is saved that the user is there. */
  async function go(
    next: SetupStep,
    action?: 'ertele' | 'tamamla',
    sourceIds = program.sourceIds,
  ): Promise<boolean> {
    try {
      // The version comes from the record as last read, not from the wizard's own state, so that a
      // save after a conflict can succeed once the record was read anew. Company and period are
      // sent only if they are still open. The summary is stored only on completion.
      await save.mutateAsync({
        step: next,
        origins: [...origins],
        companyId: company?.id,
        periodId: period?.id,
        sourceIds,
        version: saved.version,
        action,
        summary: action === 'tamamla' ? summary.map((item) => `${item.title}: ${item.text}`) : [],
      });
      // Reached only after the save, so the step on screen doesn't run ahead of the stored one.
      setData({ ...data, step: next });
      return true;
    } catch (error) {
      notifyError(error);
      return false;
    }
  }

  async function forward() {
    // Null means that applying the firms failed, and the wizard stays where it is. An empty list
    // still goes on, which the steps before the first source need.
    const sourceIds = step === STEP.firms ? await program.applyFirms() : program.sourceIds;
    // The new ids are passed along because program.sourceIds still holds the value of this render.
    if (sourceIds) await go(stepAfter(data), undefined, sourceIds);
  }

  function chooseOrigins(next: typeof origins) {
    // What counts is the first program in the list. Adding 'gms' after 'zirve' keeps the
    // connection; removing 'zirve' afterwards makes 'gms' the first and clears it.
    if (sqlProgramOf(next) !== sqlProgramOf(origins)) program.reset();
    setData({ ...data, origins: next });
  }

  // Postponing and completing both save the current step again, together with the action. A failed
  // save or a refused change of company ends the process before the navigation, so the user stays
  // in the wizard.
  const leave = async (action: 'ertele' | 'tamamla', to = '/veri/sirketler') => {
    if (!(await go(step, action))) return;
    if (company && !(await setCompanyId(company.id))) return;
    // Set after the company, because the period belongs to it.
    if (period) setPeriodId(period.id);
    void navigate({ to });
  };

  // Nodes are prepared for the other steps too, but only that of the current step is rendered.
  // Choosing a company clears the period, which belonged to the former one. isFirst looks at the
  // unfiltered list, so a closed company also counts as existing.
  const contents: Readonly<Record<SetupStep, ReactNode>> = {
    [STEP.welcome]: (
      <p className="max-w-prose">
        Zevra, mizanınızdan bilanço, gelir tablosu ve oranları çıkarır; vergi, banka ve nakit işlerinizi aynı
        veriden izler. Birkaç adımda şirketinizi seçip verinizi getireceksiniz.
      </p>
    ),
    [STEP.company]: (
      <CompanyStep
        companies={open}
        isFirst={!companies.length}
        company={company}
        periods={openPeriods}
        periodId={found.periodId}
        onCompany={(companyId) => setData({ ...data, companyId, periodId: null })}
        onPeriod={(periodId) => setData({ ...data, periodId })}
      />
    ),
    [STEP.origins]: <OriginStep origins={origins} onChange={chooseOrigins} />,
    ...program.contents,
    [STEP.finish]: (
      <FinishStep summary={summary} origins={origins} onOpen={(path) => leave('tamamla', path)} />
    ),
  };

  // Forward is held back by running work first, then by a reason from the program's steps, then by
  // nextReason. Skipping the program leads to the finish with the origins unchanged, so their
  // buttons still appear there; it is offered only before the trial balance step.
  return (
    <>
      <Stepper steps={phases} current={phases.indexOf(phase)} />
      <div className="grid grid-cols-[minmax(0,1fr)_18rem] items-start gap-6">
        <Card title={title}>{contents[step]}</Card>
        <CoachPanel title={title} stepLabel={`${steps.indexOf(step) + 1} / ${steps.length}`}>
          {coach}
        </CoachPanel>
      </div>
      <WizardFooter>
        {step !== STEP.welcome && (
          <Button variant="outline" disabled={busy} onClick={() => go(stepBefore(data, program.reached))}>
            Geri
          </Button>
        )}
        {step === STEP.finish ? (
          <Button disabled={save.isPending} onClick={() => leave('tamamla')}>
            Sihirbazı bitir
          </Button>
        ) : (
          <ActionButton
            disabledReason={busy ? 'İşlem sürüyor…' : (program.reasons[step] ?? nextReason(found))}
            onClick={forward}
          >
            {FORWARD_LABELS[step] ?? 'İleri'}
          </ActionButton>
        )}
        {isProgramStep(step) && step < STEP.trialBalance && (
          <Button variant="ghost" disabled={busy} onClick={() => go(STEP.finish)}>
            Program adımlarını atla
          </Button>
        )}
        {step !== STEP.finish && (
          <Button variant="ghost" disabled={busy} onClick={() => leave('ertele')}>
            Daha sonra
          </Button>
        )}
      </WizardFooter>
    </>
  );
}
