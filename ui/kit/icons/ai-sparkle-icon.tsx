import SvgIcon, { type SvgIconProps } from '@mui/material/SvgIcon';
import { keyframes, styled } from '@mui/material/styles';

const SPARKLES = [
  'M10 4l2 6 6 2-6 2-2 6-2-6-6-2 6-2z',
  'M18 2l.9 2.6 2.6.9-2.6.9L18 9l-.9-2.6-2.6-.9 2.6-.9z',
  'M19 15l.8 2.2 2.2.8-2.2.8L19 21l-.8-2.2L16 18l2.2-.8z',
];

/** Three sparkles that light up one after the other while the pointer is over the menu entry that holds them. */
export const AiSparkleIcon = styled((props: SvgIconProps) => (
  <SvgIcon {...props}>
    {SPARKLES.map((path, index) => (
      <path key={path} d={path} style={{ animationDelay: `${index * 0.6}s` }} />
    ))}
  </SvgIcon>
))(({ theme }) => {
  const { main } = theme.palette.primary;
  const sparkle = keyframes({ '0%, 100%': { fill: main }, '50%': { fill: '#fff' } });
  return { 'a:hover & path': { animation: `${sparkle} 2.4s ease-in-out infinite` } };
});
