import type { ReactNode } from 'react';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '../primitives/sheet.tsx';

const MIN_WIDTH = 480;
const MAX_WIDTH = 640;

interface Props {
  open: boolean;
  onOpenChange(open: boolean): void;
  title: string;
  description?: ReactNode;
  children: ReactNode;
  width?: number;
}

/** Details at the right of the screen. */
export function SideSheet({ children, ...frame }: Props) {
  return (
    <SideFrame {...frame}>
      <div className="grid min-h-0 flex-1 scroll-pb-18 content-start gap-4 overflow-y-auto p-5 [--sticky-edge:-1.25rem]">
        {children}
      </div>
    </SideFrame>
  );
}

interface FrameProps extends Props {
  /** Stands below the title. */
  context?: ReactNode;
}

/** The sheet of every drawer: its head, and room that its content fills. */
export function SideFrame({
  open,
  onOpenChange,
  title,
  description,
  context,
  width = 560,
  children,
}: FrameProps) {
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent
        style={{ width: Math.min(Math.max(width, MIN_WIDTH), MAX_WIDTH) }}
        className="max-w-full gap-0"
        {...(description ? {} : { 'aria-describedby': undefined })}
      >
        <SheetHeader className="border-b">
          <SheetTitle>{title}</SheetTitle>
          {description && <SheetDescription>{description}</SheetDescription>}
          {context}
        </SheetHeader>
        {children}
      </SheetContent>
    </Sheet>
  );
}
