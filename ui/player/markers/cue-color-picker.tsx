/*
 * Draws the colours of CUE_COLORS as a grid of buttons, four in a row. It keeps no choice of its
 * own: selectedColor decides which button appears pressed, and a click only calls onColorChange,
 * so the parent must pass the new colour back in.
 */
import Box from '@mui/material/Box';
import { useText } from '../../locales/use-text';
import { CUE_COLORS } from './marker-colors';

interface CueColorPickerProps {
  /**
   * Compared as an exact string with the palette, so another spelling of the same colour marks no
   * button as pressed.
   */
  selectedColor: string;
  /** The chosen colour can be kept also when it is among them. */
  disabledColors: string[];
  /**
   * Called also by a click on the colour that is already selected.
   */
  onColorChange: (color: string) => void;
}

export function CueColorPicker({ selectedColor, disabledColors, onColorChange }: CueColorPickerProps) {
  const text = useText();
  return (
    <Box
      sx={({ palette }) => ({
        display: 'grid',
        gridTemplateColumns: 'repeat(4, 24px)',
        gap: 1,
        '& button': {
          width: 24,
          height: 24,
          padding: 0,
          border: 'none',
          borderRadius: '4px',
          cursor: 'pointer',
          '&:disabled': { opacity: 0.25, cursor: 'not-allowed' },
          '&[aria-pressed=true]': { border: '2px solid #fff', boxShadow: `0 0 0 1px ${palette.text.primary}` },
          '&:focus-visible': { outline: `2px solid ${palette.primary.main}`, outlineOffset: 1 },
        },
      })}
    >
      {CUE_COLORS.map((color) => (
        <button
          key={color}
          type="button"
          title={color}
          aria-label={text('cue.select-color', { color })}
          aria-pressed={color === selectedColor}
          disabled={color !== selectedColor && disabledColors.includes(color)}
          style={{ backgroundColor: color }}
          onClick={() => onColorChange(color)}
        />
      ))}
    </Box>
  );
}
