import { Button } from '#kit/primitives/button.tsx';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import { LevhaIndirmePaneli } from './levha-indirme-paneli.tsx';

/** The plate panel over another screen. Closing it loses no plate: they wait in the main process. */
export function LevhaPenceresi({ open, onOpenChange }: { open: boolean; onOpenChange(open: boolean): void }) {
  return (
    <PencereCercevesi
      open={open}
      onOpenChange={onOpenChange}
      size="xl"
      title="Vergi levhaları"
      description="Levhaları portaldan indirin; program şirketlerinizle eşleştirir, onayladığınız NACE kodlarını kartlarına yazar."
      footer={
        <Button variant="outline" onClick={() => onOpenChange(false)}>
          Kapat
        </Button>
      }
    >
      <LevhaIndirmePaneli />
    </PencereCercevesi>
  );
}
