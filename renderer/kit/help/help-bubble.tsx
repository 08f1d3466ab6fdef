import { CircleQuestionMarkIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { classes } from '../classes.ts';
import { Button } from '../primitives/button.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '../primitives/popover.tsx';
import { HelpTopicLink } from './help-button.tsx';

interface Props {
  title: string;
  /** The help text. */
  children: ReactNode;
  helpTopic?: string;
  /** Id of the element in which screen readers find the text. */
  id?: string;
  label?: string;
  side?: 'top' | 'right' | 'bottom' | 'left';
  className?: string;
}

/** A short explanation behind a question mark. */
export function HelpBubble({ title, children, helpTopic, id, label, side = 'top', className }: Props) {
  const ownId = `${useId()}-aciklama`;
  const textId = id ?? ownId;
  return (
    <Popover>
      <PopoverTrigger asChild>
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={label ?? `${title}: yardım`}
          aria-describedby={textId}
          className={classes('rounded-full text-muted', className)}
        >
          <CircleQuestionMarkIcon />
        </Button>
      </PopoverTrigger>
      <span id={textId} className="sr-only">
        {children}
      </span>
      <PopoverContent side={side} className="grid gap-2">
        <p className="font-semibold">{title}</p>
        <div className="text-muted">{children}</div>
        {helpTopic && <HelpTopicLink topic={helpTopic} />}
      </PopoverContent>
    </Popover>
  );
}
