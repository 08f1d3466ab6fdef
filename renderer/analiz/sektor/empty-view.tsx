/*
 * Fills the comparison screen when there is nothing to compare, with a title, the message of the
 * view and one button. The state decides both the title and where the button leads: to the
 * companies if the NACE code is missing, otherwise to the sector data.
 */
import { useNavigate } from '@tanstack/react-router';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { SectorComparisonView } from '#shared/contracts/oran/sektor-kiyas.ts';

/**
 * Everything except the label is handed to navigate, so both targets carry a path and a search.
 */
const TO_COMPANIES = { label: 'Şirketler’e git', to: '/veri/sirketler', search: {} };
const TO_DATA = {
  label: 'Sektör verisi sekmesini aç',
  to: '/uyum/yasal-parametreler',
  search: { sekme: 'sektor' },
};

/**
 * The last title covers each state not named here, so a new state would get it without a type
 * error.
 */
function titleOf(state: SectorComparisonView['state']): string {
  if (state === 'nace_yok') return 'Şirket kartında NACE kodu yok';
  return state === 'veri_yok' ? 'Sektör verisi yüklenmemiş' : 'Bu sektör için veri seti yok';
}

/** Leads to what is missing for a comparison. */
export function EmptyView({ view: { state, message } }: { view: SectorComparisonView }) {
  const navigate = useNavigate();
  const { label, ...target } = state === 'nace_yok' ? TO_COMPANIES : TO_DATA;
  return (
    <EmptyState
      title={titleOf(state)}
      description={message}
      action={<Button onClick={() => void navigate(target)}>{label}</Button>}
    />
  );
}
