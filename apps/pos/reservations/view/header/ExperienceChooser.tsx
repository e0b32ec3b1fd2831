/*
 * Shows the current experience's name on a button, which opens a modal with a radio list of the
 * active ones. Both the list and the current choice are read from the workspace store. A pick is
 * not kept here: it goes to goToExperience along with the workspace, and the label follows once
 * the store's choice changes. The only state held locally is whether the modal is open.
 */
import { CaretDownIcon } from 'phosphor-react-native/src/icons/CaretDown';
import { useState } from 'react';
import { ScrollView, useWindowDimensions } from 'react-native';
import { useStore } from '@/lib/useStore';
import { Touchable } from '@/ui/buttons/Touchable';
import { Label } from '@/ui/inputs/FormControls';
import { layout } from '@/ui/layout';
import { PosModal } from '@/ui/modals/PosModal';
import { PosModalPanel } from '@/ui/modals/PosModalPanel';
import { themedStyles } from '@/ui/theme/themedStyles';
import { useTheme } from '@/ui/theme/useTheme';
import { goToExperience } from '../../data/workspace/serviceSettings';
import type { Workspace } from '../../data/workspace/workspace';
import { chosenExperience } from '../../data/workspace/workspaceState';
import type { ReservationExperience } from '../../model/experience';
import { withoutSeconds } from '../../model/reservationTime';
import { NoExperiences } from '../shared/NoExperiences';

/** Names the experience that the timeline shows, and offers the others. */
export function ExperienceChooser({ workspace }: { workspace: Workspace }) {
  const { colors } = useTheme();
  const styles = useStyles();
  // Caps the panel so that a long list scrolls inside it. A window 800 high allows 704; one 200
  // high would leave 104, so the floor of 120 applies.
  const { height } = useWindowDimensions();
  const [isOpen, setOpen] = useState(false);
  const experiences = useStore(workspace.store, ({ service }) => service.experiences);
  // May be missing, in which case the button falls back to a general word. If it is not an active
  // experience, the button still names it but no row below is checked.
  const current = useStore(workspace.store, chosenExperience);

  // Filtering keeps the same objects, which matters because the rows find the checked one by
  // identity with `current`, not by id. A copy made here would leave every row unchecked.
  const offered = experiences.filter(({ active }) => active);

  // Closes the modal on any pick, the experience already chosen included.
  function choose(experience: ReservationExperience) {
    goToExperience(workspace, experience);
    setOpen(false);
  }

  return (
    <>
      <Touchable
        aria-label="Choose experience"
        onPress={() => setOpen(true)}
        style={[layout.row, styles.button]}
      >
        <Label numberOfLines={1} style={layout.shrink}>
          {current?.name ?? 'Experience'}
        </Label>
        <CaretDownIcon size={12} color={colors.secondaryText} style={styles.caret} />
      </Touchable>
      <PosModal visible={isOpen} onClose={() => setOpen(false)}>
        <PosModalPanel style={[styles.panel, { maxHeight: Math.max(120, height - 96) }]}>
          <ScrollView role="radiogroup" accessibilityLabel="Choose experience">
            {offered.map((experience) => (
              <Touchable
                key={experience.id}
                role="radio"
                aria-checked={experience === current}
                onPress={() => choose(experience)}
                style={[layout.row, styles.choice, experience === current && styles.chosen]}
              >
                <Label size={17} style={layout.fill}>
                  {experience.name}
                </Label>
                <Label
                  muted
                >{`${withoutSeconds(experience.service_start)}–${withoutSeconds(experience.service_end)}`}</Label>
              </Touchable>
            ))}
            {offered.length === 0 && <NoExperiences />}
          </ScrollView>
        </PosModalPanel>
      </PosModal>
    </>
  );
}

const useStyles = themedStyles(({ colors }) => ({
  button: { flex: 1, height: 44, gap: 2 },
  caret: { flexShrink: 0 },
  panel: { width: 500, maxWidth: '100%' },
  choice: { minHeight: 64, gap: 16, paddingHorizontal: 24 },
  chosen: { backgroundColor: colors.navigationSelectedBackground },
}));
