import { useState } from 'react';
import { usePermission } from '#kit/session/permission.ts';
import { Stepper } from '#kit/steps/stepper.tsx';
import { AuthLayout } from './auth-layout.tsx';
import { CompanyStep } from './company-step.tsx';
import { OwnerStep } from './owner-step.tsx';
import { RestoreOffer } from './restore-offer.tsx';
import { SetupDone } from './setup-done.tsx';

const STEPS = ['Sahip hesabı', 'İlk şirket', 'Hazır'];

type Step = { name: 'sahip' } | { name: 'sirket' } | { name: 'bitti'; companyName: string };
const ORDER: readonly Step['name'][] = ['sahip', 'sirket', 'bitti'];

interface Props {
  /** "tam" when not even a user exists yet. */
  mode: 'tam' | 'sirket';
  refresh(): Promise<void>;
}

/** The first minutes with the program: its owner, his first company, and the way on. */
export function SetupWizard({ mode, refresh }: Props) {
  const [step, setStep] = useState<Step>(mode === 'tam' ? { name: 'sahip' } : { name: 'sirket' });
  const { can } = usePermission();
  // Whoever has just made the first account owns everything; the window doesn't know him yet.
  const mayRestore = mode === 'tam' || can('manageUsers');
  return (
    <AuthLayout wide>
      <div className="grid gap-6">
        <Stepper steps={STEPS} current={ORDER.indexOf(step.name)} />
        {step.name === 'sahip' && <OwnerStep onDone={() => setStep({ name: 'sirket' })} />}
        {step.name === 'sirket' && (
          <>
            <CompanyStep onDone={(companyName) => setStep({ name: 'bitti', companyName })} />
            {mayRestore && <RestoreOffer />}
          </>
        )}
        {step.name === 'bitti' && <SetupDone companyName={step.companyName} refresh={refresh} />}
      </div>
    </AuthLayout>
  );
}
