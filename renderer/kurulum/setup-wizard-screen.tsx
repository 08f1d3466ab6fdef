import { useNavigate } from '@tanstack/react-router';
import { type ReactNode, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CoachPanel } from '#kit/help/coach-panel.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Stepper } from '#kit/steps/stepper.tsx';
import { WizardFooter } from '#kit/steps/wizard-footer.tsx';
import type { SetupWizardState } from '#shared/contracts/sirket/kurulum.ts';
import { type SetupStep, STEP } from '#shared/sirket/setup/wizard.ts';
import { useApiMutation, useApiQuery } from '../app/api/hooks.ts';
import { useAppContext } from '../app/context/app-context.ts';
import { CompanyStep } from './company-step.tsx';
import { FinishStep } from './finish-step.tsx';
import { OriginStep } from './origin-step.tsx';
import { EMPTY_WIZARD, nextReason, resume, stepAfter, stepBefore, summaryOf } from './progress.ts';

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
  [STEP.finish]: {
    phase: 'Bitiş',
    title: 'Hazırsınız',
    coach:
      'Seçtiğiniz kaynağın ekranını açıp verinizi getirin. Sihirbazı istediğiniz zaman yeniden açabilirsiniz.',
  },
};
const STEPS = Object.values(STEP);

/** Leads from an empty installation to a company whose data flows in. */
export function KurulumSihirbaziPage() {
  const saved = useApiQuery('kaynak.kurulum', {}, { staleTime: Number.POSITIVE_INFINITY });
  return (
    <div className="grid gap-6">
      <PageHeader
        title="Kurulum Sihirbazı"
        description="Şirketinizi ve döneminizi seçin, verilerinizin nereden geleceğini belirleyin."
      />
      <QueryErrorNotice error={saved.error} what="Kurulum sihirbazı" onRetry={saved.refetch} />
      {saved.data && <Wizard saved={saved.data} />}
    </div>
  );
}

function Wizard({ saved }: { saved: SetupWizardState }) {
  const { companies, companyId, periodId, setCompanyId } = useAppContext();
  const navigate = useNavigate();
  const [data, setData] = useState(() => resume(saved) ?? { ...EMPTY_WIZARD, companyId, periodId });
  const save = useApiMutation('kaynak.kurulumKaydet');
  const company = companies.find(({ id }) => id === data.companyId);
  const periods = useApiQuery(
    'periods.list',
    { companyId: company?.id ?? '' },
    { enabled: Boolean(company) },
  );
  const period = periods.data?.find(({ id }) => id === data.periodId);
  const summary = summaryOf(company, period, data.origins);
  const { step, origins } = data;
  const { title, coach } = STEP_TEXTS[step];

  /** Goes to the step once it is saved that the user is there. */
  async function go(next: SetupStep, action?: 'ertele' | 'tamamla'): Promise<boolean> {
    try {
      await save.mutateAsync({
        step: next,
        origins: [...origins],
        companyId: company?.id,
        periodId: period?.id,
        sourceIds: [],
        version: saved.version,
        action,
        summary: action === 'tamamla' ? summary.map((item) => `${item.title}: ${item.text}`) : [],
      });
      setData({ ...data, step: next });
      return true;
    } catch (error) {
      notifyError(error);
      return false;
    }
  }

  const leave = async (action: 'ertele' | 'tamamla', to = '/veri/sirketler') => {
    if (!(await go(step, action))) return;
    if (company) await setCompanyId(company.id);
    void navigate({ to });
  };

  const contents: Readonly<Record<SetupStep, ReactNode>> = {
    [STEP.welcome]: (
      <p className="max-w-prose">
        Zevra, mizanınızdan bilanço, gelir tablosu ve oranları çıkarır; vergi, banka ve nakit işlerinizi aynı
        veriden izler. Birkaç adımda şirketinizi seçip verinizi getireceksiniz.
      </p>
    ),
    [STEP.company]: (
      <CompanyStep
        companies={companies}
        company={company}
        periods={periods.data ?? []}
        periodId={data.periodId}
        onCompany={(companyId) => setData({ ...data, companyId, periodId: null })}
        onPeriod={(periodId) => setData({ ...data, periodId })}
      />
    ),
    [STEP.origins]: <OriginStep origins={origins} onChange={(next) => setData({ ...data, origins: next })} />,
    [STEP.finish]: (
      <FinishStep summary={summary} origins={origins} onOpen={(path) => leave('tamamla', path)} />
    ),
  };

  return (
    <>
      <Stepper steps={STEPS.map((known) => STEP_TEXTS[known].phase)} current={STEPS.indexOf(step)} />
      <div className="grid grid-cols-[minmax(0,1fr)_18rem] items-start gap-6">
        <Card title={title}>{contents[step]}</Card>
        <CoachPanel title={title} stepLabel={`${STEPS.indexOf(step) + 1} / ${STEPS.length}`}>
          {coach}
        </CoachPanel>
      </div>
      <WizardFooter>
        {step !== STEP.welcome && (
          <Button variant="outline" disabled={save.isPending} onClick={() => go(stepBefore(step))}>
            Geri
          </Button>
        )}
        {step === STEP.finish ? (
          <Button disabled={save.isPending} onClick={() => leave('tamamla')}>
            Sihirbazı bitir
          </Button>
        ) : (
          <ActionButton
            disabledReason={save.isPending ? 'İşlem sürüyor…' : nextReason(data)}
            onClick={() => go(stepAfter(step))}
          >
            {step === STEP.welcome ? 'Başlayalım' : 'İleri'}
          </ActionButton>
        )}
        {step !== STEP.finish && (
          <Button variant="ghost" disabled={save.isPending} onClick={() => leave('ertele')}>
            Daha sonra
          </Button>
        )}
      </WizardFooter>
    </>
  );
}
