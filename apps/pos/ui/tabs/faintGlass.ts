/** The unblurred, untinted glass of pills and tracks in dark mode. */
export const FAINT_GLASS = {
  backgroundColor: 'rgba(255,255,255,0.05)',
  glassEffect: 0.1,
  backgroundGlassEffect: 0,
  blurIntensity: 0,
  angle: -45,
};
