/*
 * Offers an add button that opens a menu of things to place on the floor. Picking one reports its
 * key to the caller and then closes the menu; the open state lives here alone. Which button
 * component is used depends on whether the toolbar shows words.
 */
import { PlusCircleIcon } from 'phosphor-react-native/src/icons/PlusCircle';
import { useState } from 'react';
import { PosActionMenuPanel } from '@/ui/modals/PosActionMenuPanel';
import { PosModal } from '@/ui/modals/PosModal';
import { IconTool, ShapeAction, useToolbarWords } from './toolbarParts';

const CHOICES = [
  { key: 'circle', label: 'Round table' },
  { key: 'rectangle', label: 'Square table' },
  { key: 'shape', label: 'Add shape' },
] as const;

/**
 * Derived from the list, so a new entry there widens this type and what callers must handle.
 */
export type AddChoice = (typeof CHOICES)[number]['key'];

interface AddMenuProps {
  disabled: boolean;
  onAdd(kind: AddChoice): void;
}

export function AddMenu({ disabled, onAdd }: AddMenuProps) {
  const [open, setOpen] = useState(false);
  const Tool = useToolbarWords() ? ShapeAction : IconTool;
  const options = CHOICES.map((choice) => ({
    ...choice,
    onPress() {
      onAdd(choice.key);
      setOpen(false);
    },
  }));
  return (
    <>
      <Tool
        icon={PlusCircleIcon}
        label="New table"
        text="Add table"
        enabled={!disabled}
        onPress={() => setOpen(true)}
      />
      <PosModal visible={open} onClose={() => setOpen(false)}>
        <PosActionMenuPanel options={options} disabled={disabled} />
      </PosModal>
    </>
  );
}
