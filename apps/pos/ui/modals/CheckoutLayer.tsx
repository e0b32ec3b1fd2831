import { createContext, type ReactNode, useContext, useId, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createStore } from '@/lib/store';
import { useStore } from '@/lib/useStore';
import { coveredProps } from '@/platform/concealed';
import { layout } from '../layout';
import { useScreenVisible } from '../screens/screenVisibility';

function createLayers() {
  const store = createStore<ReadonlyMap<string, ReactNode>>(new Map());
  return {
    store,
    show(id: string, content: ReactNode) {
      if (store.get().get(id) !== content) store.update((layers) => new Map(layers).set(id, content));
    },
    hide(id: string) {
      if (store.get().has(id))
        store.update((layers) => new Map([...layers].filter(([other]) => other !== id)));
    },
  };
}

type Layers = ReturnType<typeof createLayers>;

const LayersContext = createContext<Layers | null>(null);

function useLayers(): Layers {
  const layers = useContext(LayersContext);
  if (!layers) throw new Error('CheckoutLayer requires CheckoutLayerProvider.');
  return layers;
}

function Cover({ children }: { children: ReactNode }) {
  return (
    <View aria-modal style={[StyleSheet.absoluteFill, { zIndex: 100 }]}>
      {children}
    </View>
  );
}

function RaisedLayers({ layers }: { layers: Layers }) {
  return [...useStore(layers.store)].map(([id, content]) => content && <Cover key={id}>{content}</Cover>);
}

export function CheckoutLayerProvider({ children }: { children: ReactNode }) {
  const [layers] = useState(createLayers);
  return (
    <LayersContext value={layers}>
      {children}
      <RaisedLayers layers={layers} />
    </LayersContext>
  );
}

/** Holds the screens, and keeps a screen reader out of them while a layer is up: Android ignores `aria-modal`. */
export function BeneathLayers({ children }: { children: ReactNode }) {
  const covered = useStore(useLayers().store, (layers) => layers.size > 0);
  return (
    <View {...coveredProps(covered)} style={layout.fill}>
      {children}
    </View>
  );
}

/** Draws its children above every screen. They take the provider's contexts, not those around this element. */
export function CheckoutLayer({ visible, children }: { visible: boolean; children: ReactNode }) {
  const layers = useLayers();
  const id = useId();
  const shown = useScreenVisible() && visible;

  useLayoutEffect(() => (shown ? layers.show(id, children) : layers.hide(id)), [layers, id, shown, children]);
  useLayoutEffect(() => () => layers.hide(id), [layers, id]);
  return null;
}

/** For what lies above the screens already: it is drawn where it stands, and counts as a layer all the same. */
export function InlineLayer({ children }: { children: ReactNode }) {
  return (
    <Cover>
      <CheckoutLayer visible>{null}</CheckoutLayer>
      {children}
    </Cover>
  );
}
