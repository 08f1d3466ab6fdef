/*
 * Fills the place of an analysis that a period lacks with the reason and buttons that lead on. A
 * period button changes the period of the app context, while the last button navigates: to the
 * book summary or to a target that the caller may set.
 */
import { useNavigate } from '@tanstack/react-router';
import { UploadIcon } from 'lucide-react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useBookType } from '../../app/context/book-type.ts';

interface Props {
  neden: string;
  /** Labels of the periods that have an analysis. */
  mevcutDonemler: readonly string[];
  aciklama?: string;
  /**
   * Route of the last button, '/veri/belge-yukle' if left out. It has no effect where the book
   * summary is offered instead.
   */
  hedef?: string;
  hedefEtiketi?: string;
}

/** A period without an analysis: why, and the ways to one. */
export function DonemdeAnalizYok({
  neden,
  mevcutDonemler,
  aciklama,
  hedef,
  hedefEtiketi = 'Belge yükle’ye git',
}: Props) {
  const bookType = useBookType();
  // Needs a known book type: with null the button to the upload or to hedef is shown.
  const hasSummary = bookType !== null && !isBalanceSheetBook(bookType);
  const { periods, setPeriodId } = useAppContext();
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={UploadIcon}
      title="Bu dönem için analiz yok"
      description={aciklama ? `${neden} ${aciklama}` : neden}
      action={
        <div data-baglam="donemde-analiz-yok" className="flex flex-wrap justify-center gap-2">
          {mevcutDonemler.flatMap((label) => {
            // Only labels are handed in, so the id needed for the switch is looked up by label. A
            // label that the context's periods lack gets no button.
            const period = periods.find((one) => one.label === label);
            return period
              ? [
                  <Button key={period.id} variant="outline" onClick={() => setPeriodId(period.id)}>
                    {label} dönemine geç
                  </Button>,
                ]
              : [];
          })}
          {hasSummary ? (
            <Button onClick={() => void navigate({ to: '/analiz/defter-ozeti' })}>Defter özetini aç</Button>
          ) : (
            <Button onClick={() => void navigate({ to: hedef ?? '/veri/belge-yukle' })}>
              {hedefEtiketi}
            </Button>
          )}
        </div>
      }
    />
  );
}
