import type { ReactNode } from 'react';

interface Props {
  /** "Geri", then the button that leads on. */
  children: ReactNode;
  /** Why the user can't go on, or what going on will do. */
  note?: ReactNode;
  noteRole?: 'status' | 'alert';
  /** How far a long step is. */
  progress?: ReactNode;
}

/** The buttons of every wizard. They stay in sight and keep to the left: messages come up in the right corner. */
export function WizardFooter({ children, note, noteRole = 'status', progress }: Props) {
  return (
    <footer className="sticky bottom-(--sticky-edge,0px) z-20 flex flex-wrap items-center gap-3 bg-(--sticky-ground,var(--zv-surface)) py-3">
      <div className="w-full empty:hidden">{progress}</div>
      {children}
      <p role={noteRole} className="min-w-0 flex-1 text-muted text-sm">
        {note}
      </p>
    </footer>
  );
}
