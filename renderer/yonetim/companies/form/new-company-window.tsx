/*
 * Leads through two steps that follow from a single piece of state: with no company held the
 * company form shows, and once that has saved, the period form takes its place. If a temporary
 * company is selected on opening, the user is first asked to leave it, and the frame stays shut
 * until that selection is gone. Closing also drops the held company, so the next opening begins at
 * the first step.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { useAppContext } from '../../../app/context/app-context.ts';
import { PeriodForm } from '../../periods/period-form.tsx';
import { CompanyForm } from './company-form.tsx';

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** Opens a company and its first period over whatever screen the user is on. */
export function YeniSirketPenceresi({ open, onOpenChange }: Props) {
  const { geciciSecili, geciciAyrilmaOnayi, setCompanyId } = useAppContext();
  const [company, setCompany] = useState<Company | null>(null);
  // Also handed to the frame and the period form as `onOpenChange`. The boolean they pass is
  // ignored, so each report from them counts as closing.
  const close = () => {
    setCompany(null);
    onOpenChange(false);
  };

  // The new company belongs to the real data, so the temporary one has to be left first.
  const leaveTemporary = useEffectEvent(async () => {
    // Only a refusal needs action here. After consent the frame opens by itself, as soon as
    // `geciciSecili` turns false.
    if (!(await geciciAyrilmaOnayi())) close();
  });
  // An effect event stays out of the dependencies, so the question follows a change of `open` or
  // `geciciSecili` and not each new `close` function.
  useEffect(() => {
    if (open && geciciSecili) void leaveTemporary();
  }, [open, geciciSecili]);

  const frame = {
    open: open && !geciciSecili,
    onOpenChange: close,
    steps: ['Şirket', 'Dönem'],
    stepsLabel: 'Yeni şirket adımları',
    size: 'lg',
    boyutAnahtari: 'yeni-sirket',
    testId: 'yeni-sirket-penceresi',
  } as const;
  if (!company)
    return (
      <PencereCercevesi
        {...frame}
        title="Yeni şirket ekle"
        description="Şirket bulunduğunuz ekrandan ayrılmadan eklenir ve üst çubukta seçili olur."
        submitLabel="Kaydet ve seç"
        cancelLabel="Vazgeç"
        closeWarning="Şirket formunda kaydedilmemiş değişiklikler var. Pencere kapatılırsa girdiğiniz bilgiler kaybolur."
      >
        <CompanyForm
          embedded
          company={null}
          open
          // Closes itself once it has saved; the window then goes on to the period.
          onOpenChange={() => {}}
          onSaved={(saved) => {
            setCompany(saved);
            // The selection is not awaited: the window moves on to the period with the saved
            // company in hand, whether or not the top bar has caught up.
            void setCompanyId(saved.id);
          }}
        />
      </PencereCercevesi>
    );
  return (
    <PencereCercevesi
      {...frame}
      current={1}
      title={`Dönem · ${company.code}`}
      description={`${company.name} eklendi ve üst çubukta seçildi. Mizan ve analizler için bir dönem ekleyin; isterseniz bu adımı “Daha sonra” ile atlayın.`}
      submitLabel="Dönemi ekle"
      cancelLabel="Daha sonra"
      closeWarning="Dönem formunda kaydedilmemiş değişiklikler var. Şirket kaydedildi; dönemi daha sonra Veri > Şirketler ekranından ekleyebilirsiniz."
    >
      <PeriodForm embedded company={company} open onOpenChange={close} />
    </PencereCercevesi>
  );
}
