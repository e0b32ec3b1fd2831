import { View } from 'react-native';
import { type TicketCourse, ticketCourses } from '@/tabs/model/ticketCourses';
import { Touchable } from '@/ui/buttons/Touchable';
import { layout } from '@/ui/layout';
import { Text } from '@/ui/Text';
import { themedStyles } from '@/ui/theme/themedStyles';

interface CourseSelectorProps {
  selected: TicketCourse | null;
  /** Tapping the selected course clears the choice. */
  onChange(course: TicketCourse | null): void;
  disabled: boolean;
}

export function CourseSelector({ selected, onChange, disabled }: CourseSelectorProps) {
  const styles = useStyles();
  return (
    <View role="tablist" style={styles.courses}>
      {ticketCourses.map((course) => (
        <Touchable
          key={course}
          role="tab"
          aria-selected={course === selected}
          disabled={disabled}
          onPress={() => onChange(course === selected ? null : course)}
          style={[layout.fill, layout.centered, styles.course, course === selected && styles.selected]}
        >
          <Text
            size={13}
            weight="medium"
            color={course === selected ? 'primaryText' : 'secondaryText'}
            numberOfLines={1}
          >
            {course}
          </Text>
        </Touchable>
      ))}
    </View>
  );
}

const useStyles = themedStyles(({ colors, dark }) => ({
  courses: {
    flexDirection: 'row',
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderColor: colors.tabHeaderBorder,
  },
  course: { height: 42, borderRadius: 10 },
  selected: { backgroundColor: dark ? 'rgba(255, 255, 255, 0.1)' : colors.subtleSurface },
}));
