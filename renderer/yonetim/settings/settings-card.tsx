/*
 * Draws the common frame of a settings card: heading, optional badge, help button and description,
 * then the content, then an optional note. It holds no state, and an optional part that isn't
 * given leaves no element behind.
 */
import { CircleQuestionMarkIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { openHelp } from '#kit/help/address.ts';
import { Button } from '#kit/primitives/button.tsx';

interface Props {
  /**
   * Used three times: as the heading, as the accessible name of the section and at the start of
   * the help button's label. It is therefore plain text, unlike the description and the note.
   */
  title: string;
  badge?: ReactNode;
  description?: ReactNode;
  /**
   * The topic that the button opens; without one, or with an empty one, there is no button.
   */
  helpTopic?: string;
  /** Stands under the content. */
  note?: ReactNode;
  /**
   * Set on the section element, so it has to be unique in the page.
   */
  id?: string;
  /** Marks what can't be undone. */
  danger?: boolean;
  children: ReactNode;
}

/** The frame of everything that is set on one place of a settings tab. */
export function AyarlarKart({ title, badge, description, helpTopic, note, id, danger, children }: Props) {
  return (
    <section
      id={id}
      aria-label={title}
      className={classes(
        'grid content-start gap-4 rounded-lg border bg-surface p-5 shadow-raised',
        danger && 'border-danger/60',
      )}
    >
      <header className="grid gap-0.5">
        <div className="flex items-center gap-2">
          <h2 className="font-semibold text-lg">{title}</h2>
          {badge}
          {helpTopic && (
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label={`${title}: kullanım kitapçığında oku`}
              title="Bu ayarın kitapçık bölümünü aç"
              data-help-topic={helpTopic}
              className="text-muted"
              onClick={() => openHelp(helpTopic)}
            >
              <CircleQuestionMarkIcon />
            </Button>
          )}
        </div>
        {description && <p className="text-muted text-sm">{description}</p>}
      </header>
      {children}
      {note && <p className="text-muted text-xs">{note}</p>}
    </section>
  );
}
