import type { SyntheticEvent } from 'react';

function swallowWhileClosing(event: SyntheticEvent<HTMLElement>): void {
  if (event.currentTarget.dataset.state !== 'closed') return;
  event.preventDefault();
  event.stopPropagation();
}

/**
 * For the body of what fades out. A form saves in less time than a double click takes: the second press would meet its
 * button once more and save a second record.
 */
export const deafWhileClosing = {
  onClickCapture: swallowWhileClosing,
  onSubmitCapture: swallowWhileClosing,
};
