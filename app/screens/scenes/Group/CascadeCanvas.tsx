/*
 * Draws the strings of a cascaded group as boxes on a canvas and reports where one is dropped. The
 * layout counts in bulbs and the screen in points, so places are multiplied by SCALE on the way in
 * and divided by it on the way out. Nothing is kept here: a drop goes to the caller, and the boxes
 * follow the layout that is passed next.
 */
import {ScrollView, StyleSheet, View} from 'react-native';
import type {CascadeLayout2d} from '../../../common/groupLayout';
import type {MeshNode} from '../../../common/records';
import {colors, margin, space} from '../../../shell/theme';
import {Text} from '../../../shell/widgets';
import {DragBox} from '../../../shell/widgets/DragBox';
import type {Dropped} from './useCascade';

/** points a bulb */
const SCALE = 3;
/**
 * A width in React Native includes the border, so the canvas is made wider and higher by two of
 * these.
 */
const BORDER = 3;

interface CascadeCanvasProps {
  layout: CascadeLayout2d;
  /**
   * Gets the place in bulbs and unrounded: a left edge at 50 points arrives as about 16.67.
   */
  onDragRelease(dropped: Dropped): void;
  /** touched, to see which string it is */
  onPress(node: MeshNode): void;
}

/** The strings as they hang, to be dragged into rows and columns. */
export const CascadeCanvas = ({layout, onDragRelease, onPress}: CascadeCanvasProps) => {
  // Parts and nodes are matched by address, as their orders need not agree.
  const partAt = new Map(layout.program_parts.map((part) => [part.a, part]));
  // A ScrollView moves one way only, so a second one inside the first takes the sideways movement.
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <ScrollView horizontal contentContainerStyle={styles.line}>
        <View
          style={[
            styles.canvas,
            {width: layout.groupWidth * SCALE + 2 * BORDER, height: layout.groupHeight * SCALE + 2 * BORDER},
          ]}
        >
          {layout.nodes.map((node) => {
            // The right and bottom edges belong to the box, hence the 1 added below: from lt 10 to
            // rt 19 are 10 bulbs, drawn 30 points wide. A node without a part gets a box of one
            // bulb in the corner.
            const {lt = 0, tp = 0, rt = 0, bm = 0} = partAt.get(node.a) ?? {};
            return (
              <DragBox
                key={node.m}
                label={`${node.n} @${node.a}`}
                left={lt * SCALE}
                top={tp * SCALE}
                width={(rt + 1 - lt) * SCALE}
                height={(bm + 1 - tp) * SCALE}
                onPress={() => onPress(node)}
                onDrop={(gestureState, {left, top}) =>
                  onDragRelease({node, gestureState, bounds: {left: left / SCALE, top: top / SCALE}})
                }
                style={styles.box}
              >
                <Text kind="count" color="white" numberOfLines={1} maxFontSizeMultiplier={1}>
                  {`@${node.a}`}
                </Text>
              </DragBox>
            );
          })}
        </View>
      </ScrollView>
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  page: {flexGrow: 1},
  // A box can be drawn beyond the canvas, so there is room around it.
  line: {flexGrow: 1, justifyContent: 'center', padding: margin.page, paddingBottom: 200},
  canvas: {
    borderWidth: BORDER,
    borderRadius: space.xs,
    borderColor: colors.edge,
    backgroundColor: colors.raised,
  },
  box: {borderWidth: 1, borderColor: 'red', backgroundColor: '#4489FF'},
});
