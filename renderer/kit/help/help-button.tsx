import { BookOpenIcon, CircleQuestionMarkIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';
import { currentScreenPath, openHelp } from './address.ts';

/** The "?" beside every screen's title. */
export function HelpButton({ topic = currentScreenPath() }: { topic?: string }) {
  return (
    <Button
      variant="ghost"
      size="icon-xs"
      aria-label="Bu ekranın yardımını aç"
      title="Bu ekranın kullanım kitapçığı bölümünü aç"
      data-help-topic={topic}
      className="text-muted"
      onClick={() => openHelp(topic)}
    >
      <CircleQuestionMarkIcon />
    </Button>
  );
}

interface LinkProps {
  topic: string;
  children?: ReactNode;
  className?: string;
}

export function HelpTopicLink({ topic, children = 'Kitapçıkta oku', className }: LinkProps) {
  return (
    <Button
      variant="link"
      data-help-topic={topic}
      className={classes('justify-self-start text-sm', className)}
      onClick={() => openHelp(topic)}
    >
      <BookOpenIcon />
      {children}
    </Button>
  );
}
