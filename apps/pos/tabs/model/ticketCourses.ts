export const ticketCourses = ['Starters', 'Mains', 'Desserts', 'Drinks', 'Round'] as const;

export type TicketCourse = (typeof ticketCourses)[number];

/** "Takeaway #12" becomes "Takeaway Mains #12"; a title without a number stays as it is. */
export function withTicketCourse(title: string, course?: TicketCourse | null): string {
  return course ? title.replace(/\s+(#\d+)$/, ` ${course} $1`) : title;
}

export type TicketFireOptions = {
  course: TicketCourse | null;
  rush: boolean;
  /** Print a kitchen copy on this device. */
  print: boolean;
  /** An ISO instant; null fires at once. */
  scheduledFor: string | null;
};
