/*
 * Shows the step components of the kit with fixed sample data, one framed Demo per component. The
 * last Stepper and the ImportWizard share a single step state, so choosing a step in one moves the
 * other as well. The other three Steppers have fixed positions and show a skipped step, the
 * compact form and the short labels. Timeline and WarningList each appear twice, filled and with
 * an empty list, so that their empty state can be seen too.
 */
import { useState } from 'react';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { ImportWizard } from '#kit/steps/import-wizard.tsx';
import { SixStepCard } from '#kit/steps/six-step-card.tsx';
import { Stepper } from '#kit/steps/stepper.tsx';
import { Timeline } from '#kit/steps/timeline.tsx';
import { WarningList } from '#kit/steps/warning-list.tsx';
import { Demo } from '../demo.tsx';

const SETUP = ['Şirket bilgileri', 'Mali dönem', 'Veri kaynağı', 'Açılış mizanı', 'Özet'];
/**
 * Parallel to SETUP: the same five steps in the same order, so 'Mizan' at index 3 stands for
 * 'Açılış mizanı'. A step added to one list needs its partner at the same index in the other.
 */
const SHORT = ['Şirket', 'Dönem', 'Kaynak', 'Mizan', 'Özet'];

export function StepSamples() {
  // Counts from zero, which is why the wizard's content prints step + 1. At 0 the wizard gets no
  // summary; at 2, the third step, it gets a reason that blocks the next button; at the other
  // steps the reason is null.
  const [step, setStep] = useState(0);
  return (
    <>
      <Demo title="Stepper">
        <Stepper steps={SETUP} current={3} skipped={[1]} />
        <Stepper steps={SETUP} current={2} compact />
        <Stepper steps={SETUP} current={2} compact shortLabels={SHORT} />
        <Stepper steps={SETUP} current={step} onSelect={setStep} />
      </Demo>
      <Demo title="ImportWizard">
        <ImportWizard
          step={step}
          onStepChange={setStep}
          nextDisabledReason={step === 2 ? 'Önce zorunlu sütunları eşleyin.' : null}
          onApply={() => notifyInfo('Uygulandı.')}
          applying={false}
          summary={step ? <p className="text-sm">ekstre-aralik.xlsx</p> : undefined}
        >
          {step + 1}. adımın içeriği
        </ImportWizard>
      </Demo>
      <Demo title="SixStepCard">
        <SixStepCard
          title="Cari oran"
          band="kabul"
          durum="Kısa vadeli borçların 1,42 katı dönen varlık var."
          kanit={[
            { label: 'Dönen varlıklar', value: '14.200.000 ₺', onOpen: () => notifyInfo('Kaynak') },
            { label: 'Kısa vadeli borçlar', value: '10.000.000 ₺' },
          ]}
          neden="Stoklar geçen yıla göre arttı."
          etki="Bankalar krediyi daha yüksek faizle yeniler."
          aksiyon="Yavaş dönen stokları eritin."
          hedef="Oranı 1,50 üzerine çıkarın."
        />
      </Demo>
      <div className="grid gap-5 xl:grid-cols-2">
        <Demo title="Timeline">
          <Timeline
            items={[
              {
                id: '1',
                at: '2026-01-15T09:12:00Z',
                user: 'Ayşe Yılmaz',
                event: 'Kredi eklendi',
                tone: 'success',
              },
              {
                id: '2',
                at: '2026-02-01T08:00:00Z',
                event: 'Vade değişti',
                reason: 'Banka erteledi',
                tone: 'warning',
              },
              { id: '3', at: '2026-02-02T08:00:00Z', event: 'Not yazıldı' },
            ]}
          />
          <Timeline items={[]} />
        </Demo>
        <Demo title="WarningList">
          <WarningList
            items={[
              {
                id: '1',
                code: 'KK-12',
                severity: 'kritik',
                message: 'Mizanın borç ve alacak toplamı 1.250,00 ₺ farklı.',
                // Only this item has a source to open; the two below omit the handler and so show
                // a warning without one.
                onOpenSource: () => notifyInfo('Kaynak'),
              },
              { id: '2', code: 'mukerrer', severity: 'uyari', message: '3 satır iki kez geçiyor.' },
              { id: '3', code: 'not', severity: 'bilgi', message: 'Kapanış fişi bulunamadı.' },
            ]}
          />
          <WarningList items={[]} />
        </Demo>
      </div>
    </>
  );
}
