import type { ButtonHTMLAttributes } from 'react';

type CellButtonProps = ButtonHTMLAttributes<HTMLButtonElement> & { title: string };

/** A small button in a row. Its name is also its tooltip. */
export function CellButton({ title, ...button }: CellButtonProps) {
  return <button type="button" className="cell-button" tabIndex={-1} title={title} aria-label={title} {...button} />;
}
