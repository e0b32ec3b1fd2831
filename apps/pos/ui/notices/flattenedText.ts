import { Children, isValidElement, type ReactNode } from 'react';

/** The texts inside some content, at any depth, joined with nothing between them. */
export function flattenedText(content: ReactNode): string {
  return Children.toArray(content)
    .map((part) =>
      isValidElement<{ children?: ReactNode }>(part) ? flattenedText(part.props.children) : part,
    )
    .join('');
}
