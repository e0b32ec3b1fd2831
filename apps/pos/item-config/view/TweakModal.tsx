import type { ConfigurableItem } from '@/menu/model/configurableItem';
import { TweakEditor, type TweakEditorProps } from './editor/TweakEditor';

interface TweakModalProps extends Omit<TweakEditorProps, 'item'> {
  visible: boolean;
  item?: ConfigurableItem | null;
}

/** The item editor. Each item and each edited line gets a fresh one; hide it only from its callbacks. */
export function TweakModal({ visible, item, ...editor }: TweakModalProps) {
  if (!visible || !item) return null;
  return <TweakEditor key={`${item.id}:${editor.initialDraft?.id ?? 'new'}`} item={item} {...editor} />;
}
