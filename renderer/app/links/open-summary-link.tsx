/*
 * Draws a button that takes the user to the general summary of one run. The company has to be
 * settled first: setCompanyId is awaited, and a falsy answer ends the click with period and screen
 * untouched. Then the period is set, and the run goes along in the search as calistirma.
 */
import { useNavigate } from '@tanstack/react-router';
import { ArrowRightIcon } from 'lucide-react';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { ALL_COMPANIES, useAppContext } from '../context/app-context.ts';

interface Props {
  item: { companyId: string; companyName: string; runId: string; periodId: string };
}

export function OpenSummaryLink({ item }: Props) {
  const navigate = useNavigate();
  const { companyId, setCompanyId, setPeriodId } = useAppContext();
  const open = async () => {
    if (companyId !== item.companyId) {
      if (!(await setCompanyId(item.companyId))) return;
      // From the view of all companies no single company is left behind, so that switch goes
      // unannounced.
      if (companyId !== ALL_COMPANIES) notifyInfo(`Şirket bağlamı ${item.companyName} olarak değiştirildi.`);
    }
    setPeriodId(item.periodId);
    await navigate({ to: '/analiz/genel-ozet', search: { calistirma: item.runId } });
  };
  return (
    <Button variant="link" size="sm" onClick={() => void open()}>
      Genel Özet'i aç
      <ArrowRightIcon aria-hidden className="size-3.5" />
    </Button>
  );
}
