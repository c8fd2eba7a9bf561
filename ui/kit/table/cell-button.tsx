import type { MouseEventHandler, ReactNode } from 'react';

interface CellButtonProps {
  title: string;
  disabled?: boolean;
  onClick: MouseEventHandler<HTMLButtonElement>;
  children: ReactNode;
}

export function CellButton({ title, ...button }: CellButtonProps) {
  return <button type="button" className="cell-button" tabIndex={-1} title={title} aria-label={title} {...button} />;
}
